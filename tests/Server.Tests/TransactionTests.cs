/*
 * Provokes failures in the middle of requests and checks what the park keeps afterwards. One test
 * sends random requests, breaks some of them, and searches the server's memory for players who
 * have left; the other two replace Accounts.GetFreeSpace to make saving fail or the disk look
 * full. The search starts at two fields of ParkServer and follows references by reflection, with
 * Add choosing what to visit and Follow opening it.
 */
using System.Reflection;
using DefProto;
using Google.Protobuf;
using Type = DefProto.Type;

namespace Server.Tests;

public class TransactionTests
{
    private const BindingFlags DeclaredMembers =
        BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>
    /// Caches the fields of each type, because the search runs after every broken request and meets
    /// the same types again.
    /// </summary>
    private readonly Dictionary<System.Type, FieldInfo[]> fields = [];

    [Fact]
    public void Server_forgets_a_player_who_leaves_after_a_failed_request()
    {
        using var test = new TestServer();
        // The fixed seed repeats the same choice of players and routes, which helps to reproduce a
        // failure.
        var random = new Random(1);
        var names = new[] { "安娜", "本", "卡尔" };
        var players = new TestPlayer?[names.Length];
        var routes = HostileClientTests.FindAllRoutes();
        for (var i = 0; i < 1200; i++)
        {
            var index = random.Next(players.Length);
            if (players[index] is not { } player)
            {
                players[index] = player = test.Connect();
                player.LogIn(names[index]);
                player.JoinScene(random.Next(2) == 0 ? "park" : "main");
            }
            var (route, request) = routes[random.Next(routes.Length)];
            var message = RandomMessage.Create(request, random);
            if (random.Next(10) > 0)
            {
                player.Link.Request<CSPing>(route, message, null);
                test.Run(0.1);
                continue;
            }
            // About one request in ten fails: the exception follows the request within the same
            // Invoke, so whatever the request changed belongs to a failed action.
            Assert.Throws<IOException>(() => test.Park.Invoke(() =>
            {
                player.Link.Request<CSPing>(route, message, null);
                throw new IOException("The disk is broken.");
            }));
            player.Link.Disconnect();
            players[index] = null;
            test.Run(1);
            if (FindPathToDepartedPlayer(test.Park) is { } objectPath) Assert.Fail($"{route}: {objectPath}");
        }
    }

    [Fact]
    public void Player_is_disconnected_and_can_return_when_their_request_fails_halfway()
    {
        using var test = new TestServer();
        var (player, other) = (test.Connect(), test.Connect());
        foreach (var (name, one) in new[] { ("安娜", player), ("本", other) })
        {
            one.LogIn(name);
            one.JoinScene();
        }
        var gone = other.RecordPushes<SCPlayerExit>("room.player.exit");
        var seats = other.RecordPushes<SCFacilityStatePush>("room.facility.state_push");
        var notices = player.RecordPushes<SCGameMsgPush>("game.msg.push");
        var sitDown = new CSFacilityReady { Type = Facility.Types.Type.TpopUpBucket, Id = 6001 };

        // Make the request fail when its results are saved, which happens after the player has sat down.
        test.Park.Accounts.GetFreeSpace = () => throw new IOException("The disk is broken.");
        Assert.Equal("OBE-500", player.GetRequestError<SCFacilityReady>("room.facility.ready", sitDown));
        test.Park.Accounts.GetFreeSpace = () => long.MaxValue;
        test.Run(0.2);
        Assert.Equal(Platform.NetworkState.Disconnected, player.State);
        // Arrival messages also come by this route, so they are left out; exactly one other notice
        // must remain.
        Assert.Single(notices, word => !word.Content.EndsWith("来到了乐园", StringComparison.Ordinal));
        Assert.Single(gone);
        // The last push must show that the bucket is free again, although the player had already
        // sat down.
        Assert.Empty(seats[^1].PopUpBuckets[6001].PlayerId);
        // This failure was intended, but TestServer.Dispose accepts no entries, so the list is
        // checked and then cleared.
        Assert.NotEmpty(test.Failures);
        test.Failures.Clear();

        player = test.Connect();
        player.LogIn("安娜");
        player.JoinScene();
        player.SendRequest<SCFacilityReady>("room.facility.ready", sitDown);
    }

    [Fact]
    public void Park_stays_open_but_sells_nothing_when_the_disk_is_full()
    {
        using var test = new TestServer();
        var (player, other) = (test.Connect(), test.Connect());
        var uid = player.LogIn("安娜").User.Uid;
        player.JoinScene();
        other.LogIn("本");
        other.JoinScene();
        var gone = other.RecordPushes<SCPlayerExit>("room.player.exit");
        var notices = player.RecordPushes<SCGameMsgPush>("game.msg.push");
        var look = new CSGoodsBuy { Type = Type.Erole, Id = 300005, Amount = 1 };

        test.Park.Accounts.GetFreeSpace = () => 0;
        Assert.Equal("OBE-507", player.GetRequestError<SCGoodsBuy>("room.goods.buy", look));
        Assert.Single(notices, word => word.Content.Contains("磁盘", StringComparison.Ordinal));
        // The refused purchase must not cost any gold.
        Assert.Equal(500, test.Park.Find(uid)!.Account.Gold);
        player.SendRequest<SCFacilityReady>(
            "room.facility.ready", new CSFacilityReady { Type = Facility.Types.Type.TpopUpBucket, Id = 6001 });
        player.JoinScene("main");
        test.Run(0.1);
        Assert.Single(gone);

        // Make the player the park's owner, who must be warned exactly once that the disk is full.
        test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("安娜", "secret"), new Login("1", "secret")));
        // Ten rounds of 15 seconds let 150 seconds pass, with a ping after each, so that a
        // repeated warning would be counted.
        for (var time = 0; time < 150; time += 15)
        {
            test.Run(15);
            player.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
        }
        Assert.Single(notices, word => word.Content.Contains("清出一些空间", StringComparison.Ordinal));

        test.Park.Accounts.GetFreeSpace = () => long.MaxValue;
        player.SendRequest<SCGoodsBuy>("room.goods.buy", look);
    }

    /// <summary>Returns the path of a field that still refers to a player who has left, or null if there is none.</summary>
    private string? FindPathToDepartedPlayer(ParkServer park)
    {
        // Compares by identity, so that two distinct objects that count as equal are both visited.
        // An existing entry also stops the search from going round in cycles.
        var objectPaths = new Dictionary<object, string>(ReferenceEqualityComparer.Instance);
        var open = new Queue<object>();
        // Both fields are found by name, so renaming them in ParkServer breaks the search.
        foreach (var root in new[] { "features", "players" }) Add(typeof(ParkServer).GetField(root, DeclaredMembers)!.GetValue(park), root);
        while (open.TryDequeue(out var thing))
        {
            // A player counts as departed when Find returns null or a different object for the
            // same Uid.
            if (thing is Player player and not Resident && park.Find(player.Uid) != player) return objectPaths[thing];
            Follow(thing, objectPaths[thing]);
        }
        return null;

        void Add(object? thing, string objectPath)
        {
            // Primitives must stop here: an int holds a field of its own type, so following it
            // would never end.
            if (thing is null or string or Delegate or ParkServer or Connection or AccountStore or IMessage
                || thing.GetType() is { IsPrimitive: true } or { IsEnum: true })
                return;
            var type = thing.GetType();
            // Of the types outside the server's assembly, only those in these two namespaces are
            // opened, which covers lists and dictionaries.
            if (type.Assembly != typeof(ParkServer).Assembly && type.Namespace is not ("System" or "System.Collections.Generic")) return;
            // A boxed struct is a fresh copy without a lasting identity, so it is followed at once
            // instead of being recorded.
            if (type.IsValueType) Follow(thing, objectPath);
            else if (objectPaths.TryAdd(thing, objectPath)) open.Enqueue(thing);
        }

        void Follow(object thing, string objectPath)
        {
            if (thing is Array all)
            {
                foreach (var one in all) Add(one, objectPath);
                return;
            }
            if (!fields.TryGetValue(thing.GetType(), out var own)) fields.Add(thing.GetType(), own = [.. GetAllFields(thing.GetType())]);
            foreach (var field in own) Add(field.GetValue(thing), $"{objectPath} > {thing.GetType().Name}.{field.Name}");
        }
    }

    /// <summary>
    /// Reflection leaves out the private fields of base classes, so each level is asked for its
    /// own.
    /// </summary>
    private static IEnumerable<FieldInfo> GetAllFields(System.Type? type) =>
        type is null ? [] : type.GetFields(DeclaredMembers).Concat(GetAllFields(type.BaseType));
}
