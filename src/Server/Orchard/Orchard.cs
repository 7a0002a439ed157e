using DefProto;

namespace Server;

/// <summary>Apples and worms: players shake them out of the trees in the woods, and give them to each other.</summary>
public sealed class Orchard(ParkServer server) : Feature(server)
{
    private const string Place = "main";
    private const string Kept = "apples";
    private const int Trees = 14;
    private const int MostApples = 3;
    private const int Apple = 1;
    private const int Worm = 2;
    private const double WormShare = 0.25;

    /// <summary>Everybody reads of each worm: those that residents find are few.</summary>
    private const double ResidentsWormShare = 0.05;

    private static readonly TimeSpan GrowTime = TimeSpan.FromSeconds(20);

    /// <summary>Clients have their player walk up to a tree; what the server knows of it may be a few steps old.</summary>
    private const float Reach = 6;
    private static readonly Refusal NoTree = new("OBE-063", "there is no such tree");
    private static readonly Refusal NoApple = new("OBE-064", "the tree has no apple");
    private static readonly Refusal NoneLeft = new("OBE-033", "the player holds none of these");
    private static readonly Refusal HandsFull = new("OBE-119", "活动比赛中只能携带一个");
    private static readonly Refusal NotHere = new("OBE-103", "player is not in scene");
    private static readonly Refusal TooFar = new("OBE-313", "the player is too far away");

    /// <summary>Whose own apples lie in their account meanwhile.</summary>
    private readonly HashSet<long> aside = [];

    /// <summary>So fast somebody picks who walks from tree to tree. The others want apples, too.</summary>
    private readonly RateLimit<long> shakes = new(server.Clock, TimeSpan.FromSeconds(3), atOnce: 10);

    /// <summary>A player shakes a tree. An apple comes down, and sometimes a worm in its place.</summary>
    [Route("room.player.action")]
    public Answer<SCScenePlayerAction> Shake(Player player, Scene scene, CSScenePlayerAction request)
    {
        if (scene.Get<Grove>().All.Find(tree => tree.Id == request.TargetUid) is not { } tree) return NoTree;
        if (Vector3.Distance(player.Position, Woods.Trees[tree.Id - 1]) > Reach) return TooFar;
        if (tree.Apples == 0) return NoApple;
        if (Server.Get<Contests>().Playing is not null && !MayPick(player)) return HandsFull;
        if (!shakes.TryTake(player.Uid)) return NoApple;
        tree.Apples--;
        if (tree.NextTime == 0) Grow(scene, tree);
        var kind = Server.Random.NextDouble() < (player is Resident ? ResidentsWormShare : WormShare) ? Worm : Apple;
        Add(player, kind, 1);
        Tell(
            scene, tree,
            new Event { TypeId = Event.Types.EventType.Tree, FromUid = player.Uid, Item = new Item { TypeId = kind, Amount = 1 } });
        return new SCScenePlayerAction { State = player.State, Item = player.Item };
    }

    /// <summary>A player gives an apple away, or sends a worm, which eats one.</summary>
    [Route("room.player.gift")]
    public Answer<SCScenePlayerGift> Give(Player player, Scene scene, CSScenePlayerGift request)
    {
        if (Server.Get<AppleContest>().Hand(player, scene, request) is { } answer) return answer;
        if (scene.Find(request.TargetUid) is not { } target || target == player) return NotHere;
        if (Server.Get<Goods>().RefuseTreat(player, target.Uid) is { } refusal) return refusal;
        if (Server.Get<Stages>().Honour(player, scene, target, request.TypeId))
            return new SCScenePlayerGift { State = player.State, Item = player.Item };
        var held = request.TypeId switch { Apple => player.Item.AppleNum, Worm => player.Item.BugNum, _ => 0 };
        if (request.Amount < 1 || request.Amount > held) return NoneLeft;
        var eaten = request.TypeId == Worm ? Math.Min(request.Amount, target.Item.AppleNum) : 0;
        if (request.TypeId == Worm && eaten == 0) return NoApple;
        Add(player, request.TypeId, -request.Amount);
        Add(target, Apple, request.TypeId == Worm ? -eaten : request.Amount);
        scene.Happen(new Event
        {
            TypeId = Event.Types.EventType.Gift,
            FromUid = player.Uid,
            TargetUid = target.Uid,
            Item = new Item { TypeId = request.TypeId, Amount = request.Amount },
            Param1 = eaten,
        });
        return new SCScenePlayerGift { State = player.State, Item = player.Item };
    }

    internal bool HasApple(Scene scene, int id) => scene.Get<Grove>().All.Exists(tree => tree.Id == id && tree.Apples > 0);

    public override void OnLogin(Player player)
    {
        if (!aside.Contains(player.Uid)) TakeUp(player);
    }

    public override void OnLogout(Player player)
    {
        if (player is not Resident && !aside.Contains(player.Uid)) Server.Accounts.Save(player.Uid, Kept, player.Item);
    }

    /// <summary>Nobody carries anything into a contest. What they have waits for them, whatever becomes of it.</summary>
    internal void PutAside(IEnumerable<Player> players)
    {
        // Who comes back in the middle of a contest keeps what they have picked in it.
        foreach (var player in players.Where(player => !aside.Contains(player.Uid)))
        {
            OnLogout(player);
            aside.Add(player.Uid);
            Hold(player, new PlayerItem());
        }
    }

    /// <summary>Everybody has again what they had before, and nothing else.</summary>
    internal void GiveBack()
    {
        foreach (var uid in aside)
            if (Server.Get<PlayerInteractions>().FindPlayerOrResident(uid) is { } player) TakeUp(player);
        aside.Clear();
    }

    public override void OnOpened(Scene scene)
    {
        if (scene.Type == Place) scene.Get<Grove>().All.AddRange(Enumerable.Range(1, Trees).Select(id => new Tree(id, MostApples)));
    }

    public override void Describe(Scene scene, SCRoomSceneJoin join)
    {
        var detail = join.SceneDetail.Clone();
        detail.Objs.Add(scene.Get<Grove>().All.Select(tree => new DefProto.SceneObject
        {
            Uid = tree.Id,
            Tree = new SceneTree { AppleNum = tree.Apples, ProductTime = tree.NextTime, AppleMaxNum = MostApples },
        }));
        join.SceneDetail = detail;
    }

    private void TakeUp(Player player) => Hold(player, Server.Accounts.Load<PlayerItem>(player.Uid, Kept) ?? new PlayerItem());

    private static void Hold(Player player, PlayerItem item)
    {
        (player.Item.AppleNum, player.Item.BugNum) = (item.AppleNum, item.BugNum);
        player.Scene?.Move(player);
    }

    private static void Add(Player player, int kind, int amount)
    {
        if (kind == Apple) player.Item.AppleNum += amount;
        else player.Item.BugNum += amount;
        player.Scene?.Move(player);
    }

    /// <summary>In a contest only those pick who take part, and carry one thing at a time.</summary>
    private bool MayPick(Player player) =>
        player.Item.AppleNum + player.Item.BugNum == 0 && Server.Get<Contests>().FindTeam(player) is not null;

    private static void Tell(Scene scene, Tree tree, Event what)
    {
        (what.TargetUid, what.CurAppleNum, what.ProductAppleTime) = (tree.Id, tree.Apples, tree.NextTime);
        scene.Happen(what);
    }

    private void Grow(Scene scene, Tree tree)
    {
        tree.NextTime = Server.Clock.Milliseconds + (long)GrowTime.TotalMilliseconds;
        Server.Clock.After(GrowTime, () =>
        {
            tree.Apples++;
            tree.NextTime = 0;
            if (tree.Apples < MostApples) Grow(scene, tree);
            Tell(scene, tree, new Event { TypeId = Event.Types.EventType.RefreshTree });
        });
    }

    private sealed class Grove
    {
        public List<Tree> All { get; } = [];
    }
}
