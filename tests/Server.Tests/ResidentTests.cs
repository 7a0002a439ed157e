/*
 * Runs a park with residents inside the test process and checks how they behave towards players.
 * Clients made by Connect act through requests and notifications, while the tests read the park
 * directly and change it inside Park.Invoke. Time passes only as far as the tests ask for it with
 * Run or Wait, so each expectation depends on the seconds that ran before it. The private helpers
 * at the end supply shared steps such as marrying a resident, changing lobbies and idling. Each
 * test starts its own server, so nothing carries over between cases.
 */
using DefProto;
using Couple = DefProto.Player.Types.Couple;
using GameType = DefProto.Game.Types.Type;

namespace Server.Tests;

public sealed class ResidentTests
{
    /// <summary>
    /// The resident that the tests single out. MarryResident ties this uid to a player, so tests
    /// that look the resident up and then marry them must use the same one.
    /// </summary>
    private const long ManUid = 800_001;
    private const int FerrisWheelId = 2001;
    private const int BoardId = 13001;

    /// <summary>
    /// Selects the branch that SpendEvening takes. Match and Race share one branch: both form a
    /// team and start a search, but Match cancels it while Race goes on into the race scene.
    /// </summary>
    public enum EveningActivity
    {
        Dog,
        Lobby,
        Match,
        Race,
        Stage,
    }

    /// <summary>The player stays away until the empty park closes, and then opens it again.</summary>
    [Theory]
    [InlineData(EveningActivity.Dog)]
    [InlineData(EveningActivity.Lobby)]
    [InlineData(EveningActivity.Match)]
    [InlineData(EveningActivity.Race)]
    [InlineData(EveningActivity.Stage)]
    public void Residents_are_the_same_when_a_player_returns_to_the_park(EveningActivity activity)
    {
        using var test = new TestServer(residents: 12);
        var anna = test.Connect();
        anna.LogIn("Anna");
        anna.JoinScene();
        // The snapshot is a sorted list of text, so later comparisons ignore the order of
        // residents but notice one who is missing, duplicated or renamed.
        var before = ListResidents(test);
        Assert.Equal(16, before.Count);
        // Going away three times also shows what one evening leaves behind for the next. A
        // resident lost only on the second visit would still fail the comparison.
        for (var i = 0; i < 3; i++)
        {
            SpendEvening(test, anna, activity);
            anna.JoinScene();
            Wait(test, anna, 15);
            Assert.Equal(before, ListResidents(test));
            // Residents who are busy in the park must be on a ride.
            Assert.All(test.Park.Get<Residents>().All.Where(resident => resident is { IsOccupied: true, Scene.Type: "park" }), resident =>
                Assert.NotNull(test.Park.Get<Facilities>().FindRide(resident.Scene!, resident)));
        }
    }

    [Fact]
    public void Player_who_sits_down_again_and_again_does_not_slow_down_the_park()
    {
        // Measure twice, because code that runs for the first time allocates more memory.
        var bytes = Math.Min(MeasureAllocations(sitCount: 300), MeasureAllocations(sitCount: 300));
        // The baseline is a player who sits down once. If that costs 100 KB in the measured ten
        // seconds, 300 times may cost up to 200 KB, which leaves room for noise but not for work
        // that grows with the number of attempts.
        Assert.InRange(bytes, 0, 2 * MeasureAllocations(sitCount: 1));

        // Each call uses a fresh server and returns the bytes allocated in its last ten seconds
        // only, so setting up and sitting down do not count. The counter covers just the calling
        // thread, so work on another thread would not show up.
        static long MeasureAllocations(int sitCount)
        {
            using var test = new TestServer(residents: 12);
            var player = test.Connect();
            player.LogIn("Anna");
            player.JoinScene();
            // No resident comes to play, so the search for one continues.
            foreach (var resident in test.Park.Get<Residents>().All)
                player.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = resident.Uid });
            // Each round leaves the board and sits down again. The last message is a start, so the
            // player is still waiting at the board during the measurement. With 300 rounds of 0.02
            // seconds, this takes 6 seconds of park time.
            for (var i = 0; i < sitCount; i++)
            {
                player.Link.Notify("room.facility.exit", new CSFacilityExit { Type = FacilityType.Tchessboard, Id = BoardId });
                player.Link.Notify("room.facility.start", new CSFacilityStart { Type = FacilityType.Tchessboard, Id = BoardId });
                test.Run(0.02);
            }
            // These five seconds pass before the counter is read, which keeps the work that
            // directly follows the last start out of the result.
            test.Run(5);
            var before = GC.GetAllocatedBytesForCurrentThread();
            test.Run(10);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
    }

    [Theory]
    [InlineData("wheel")]
    [InlineData("talk")]
    [InlineData("dog")]
    [InlineData("lobby")]
    public void Busy_resident_does_not_leave_one_player_for_another(string activity)
    {
        using var test = new TestServer(residents: 12);
        var (anna, ben) = (test.Connect(), test.Connect());
        // Ben is the one who gets the resident's time in this test, and Anna is the one who tries
        // to take it.
        foreach (var (player, name) in new[] { (ben, "Ben"), (anna, "Anna") })
        {
            player.LogIn(name);
            player.JoinScene();
        }
        var resident = test.Park.Get<Residents>().Find(ManUid)!;
        var friend = test.Park.Players.Single(player => player.Account.Name == "Ben");
        var mate = test.Park.Players.Single(player => player.Account.Name == "Anna");
        anna.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = ManUid });
        test.Run(6);
        while (!test.Park.Get<Residents>().IsAvailable(resident, friend)) test.Run(1);
        // Ben is put exactly where the resident stands. This follows the wait for availability,
        // because time that passes in between would let the resident walk off again.
        test.Park.Invoke(() => friend.Transform = new PlayerTransform { Position = resident.Position });
        // Each case gives the resident a different reason to be with Ben. The wheel and the talk
        // start with Ben's own request, while the dog and the lobby first need a marriage.
        switch (activity)
        {
            case "wheel":
                ben.SendRequest<SCFacilityStart>(
                    "room.facility.start",
                    new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = FerrisWheelId, InviteUid = ManUid });
                test.Run(6);
                break;
            case "talk":
                ben.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = ManUid });
                test.Run(2);
                break;
            case "dog":
                MarryResident(test, friend.Uid);
                ben.JoinScene("pet_home");
                break;
            default:
                MarryResident(test, friend.Uid);
                ChangeLobby(ben, HouseGame.Types.Type.Qualifying);
                test.Run(5);
                break;
        }
        // Confirms the starting point. Without it, the later checks could not tell whether Anna
        // drew the resident away or they never came to Ben.
        Assert.True(IsWith(friend));
        // Only Anna is told why the resident has no time.
        var chat = ben.RecordPushes<SCSceneChatUpdate>("room.chat.update");
        // The invitation has to be refused with an error here.
        anna.GetRequestError<SCDuelInvite>("room.duel.invite", new CSDuelInvite { InviteUid = ManUid });
        test.Run(0.2);
        Assert.DoesNotContain(chat.SelectMany(update => update.SceneMsg), line => line.Text.Contains("Anna"));
        // Anna opens two lobbies one after the other, as ChangeLobby leaves the first before
        // joining the second. Neither may draw the resident away during the next ten seconds.
        ChangeLobby(anna, HouseGame.Types.Type.Qualifying);
        ChangeLobby(anna, HouseGame.Types.Type.BombCat);
        test.Run(10);
        Assert.True(IsWith(friend));
        Assert.False(test.Park.Get<Residents>().IsAvailable(resident, mate));

        // When Ben leaves, the resident must become available to other players.
        ben.Link.Dispose();
        // Stops at the first second in which the resident is available to Anna, and gives up after
        // 90. The assertion below asks again, so running out of time fails the test.
        for (var second = 0; second < 90 && !test.Park.Get<Residents>().IsAvailable(resident, mate); second++) test.Run(1);
        Assert.True(test.Park.Get<Residents>().IsAvailable(resident, mate));

        // True when the resident is unavailable in general and also shares the player's scene or
        // has a seat in the player's lobby. Both places are needed because joining a lobby does
        // not have to bring the two into one scene. A player without a lobby counts as having no
        // seat for the resident.
        bool IsWith(Player player) => !test.Park.Get<Residents>().IsAvailable(resident)
            && (resident.Scene == player.Scene || test.Park.Get<Lobbies>().Find(player)?.FindSeat(resident) is not null);
    }

    /// <summary>
    /// The four cases combine both ways of being busy with both ways in which the partner calls.
    /// </summary>
    [Theory]
    [InlineData(true, false)]
    [InlineData(true, true)]
    [InlineData(false, false)]
    [InlineData(false, true)]
    public void Busy_resident_comes_when_their_partner_needs_them(bool isTalking, bool isVisitingDog)
    {
        using var test = new TestServer(residents: 12);
        var (anna, ben) = (test.Connect(), test.Connect());
        foreach (var (player, name) in new[] { (ben, "Ben"), (anna, "Anna") })
        {
            player.LogIn(name);
            player.JoinScene();
        }
        // The roles differ from the previous test: Anna keeps the resident busy, and Ben is the
        // partner who may interrupt her.
        var resident = test.Park.Get<Residents>().Find(ManUid)!;
        var partner = test.Park.Players.Single(player => player.Account.Name == "Ben");
        var friend = test.Park.Players.Single(player => player.Account.Name == "Anna");
        while (!test.Park.Get<Residents>().IsAvailable(resident)) test.Run(1);
        // The marriage is saved once the resident is free but before Anna claims them, so Ben is
        // already the partner when the interruption comes.
        MarryResident(test, partner.Uid);
        test.Park.Invoke(() => friend.Transform = new PlayerTransform { Position = resident.Position });
        // Anna either talks to the resident or the resident takes the wheel. The ride is started
        // directly through Facilities, since a resident has no test client that could send the
        // request.
        if (isTalking) anna.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = ManUid });
        else test.Park.Invoke(() => test.Park.Get<Facilities>().StartRideOrInvite(
            resident, resident.Scene!, new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = FerrisWheelId }));
        test.Run(2);
        // The resident must be busy at this point, otherwise the test would only show that a free
        // resident comes.
        Assert.False(test.Park.Get<Residents>().IsAvailable(resident));
        if (isVisitingDog) ben.JoinScene("pet_home");
        else ChangeLobby(ben, HouseGame.Types.Type.Qualifying);
        test.Run(5);
        // A visit to the dog is judged by the shared scene, a lobby by the resident's seat in it.
        // A partner without a lobby makes the second case fail with an exception.
        Assert.True(isVisitingDog
            ? resident.Scene == partner.Scene : test.Park.Get<Lobbies>().Find(partner)!.FindSeat(resident) is not null);
    }

    [Fact]
    public void Resident_can_walk_away_from_the_exit_of_every_ride()
    {
        using var test = new TestServer(residents: 1);
        var anna = test.Connect();
        anna.LogIn("Anna");
        anna.JoinScene();
        // Single also checks that exactly one resident is in a scene, so the one moved below is
        // not a matter of chance.
        var resident = test.Park.Get<Residents>().All.Single(one => one.Scene is not null);
        // The positions are copied into a list first, so the loop does not read the map's objects
        // while the park runs.
        foreach (var exit in resident.Scene!.Map.Objects.Where(thing => thing.Name == "Exit").Select(thing => thing.Transform.Position)
            .ToList())
        {
            // Move the resident only while they stand still. Otherwise, they would just continue on their way.
            while (resident.Transform.Speed > 0) test.Run(0.1);
            test.Park.Invoke(() => resident.Transform = new PlayerTransform { Position = exit });
            // The loop ends as soon as the resident has left the exact spot. One who is stuck at
            // an exit stays there through all 60 passes and fails the check below.
            for (var second = 0; second < 60 && resident.Position == exit; second++) Wait(test, anna, 1);
            Assert.NotEqual(exit, resident.Position);
        }
    }

    [Fact]
    public void Resident_does_not_wait_for_a_player_who_solves_a_puzzle_with_somebody_else()
    {
        using var test = new TestServer(residents: 12);
        var player = test.Connect();
        player.LogIn("阿星");
        player.JoinScene();
        // Takes two residents from the player's own scene, since both are invited to the same
        // puzzle in turn.
        var mates = test.Park.Players.Single().Scene!.Players.OfType<Resident>().Take(2).ToList();
        foreach (var mate in mates)
        {
            player.SendRequest<SCFacilityStart>(
                "room.facility.start", new CSFacilityStart { Type = FacilityType.Tpuzzle, Id = 11001, InviteUid = mate.Uid });
            test.Run(5);
            player.SendRequest<SCEliminateStart>("room.eliminate.start", new CSEliminateStart());
        }
        // The list follows the order of invitation. The first resident must be free again after
        // the second puzzle has started, and the second must still be occupied.
        Assert.Equal([false, true], mates.ConvertAll(mate => mate.IsOccupied));
    }

    /// <summary>
    /// Takes the only player out of the park for one activity, then lets 80 seconds pass and leaves
    /// any lobby. The caller must have the player in the park, because a resident to invite is
    /// looked up in the player's current scene.
    /// </summary>
    private static void SpendEvening(TestServer test, TestPlayer player, EveningActivity activity)
    {
        // Single works although the park is full of residents, so Park.Players holds connected
        // players and not residents. A second player would make it throw.
        var uid = test.Park.Players.Single().Uid;
        switch (activity)
        {
            case EveningActivity.Dog:
                MarryResident(test, uid);
                player.JoinScene("pet_home");
                // The two are the player and the resident they have just married, who must have
                // followed them home.
                Assert.Equal(2, test.Park.Find(uid)!.Scene!.Players.Count);
                break;
            case EveningActivity.Lobby:
                ChangeLobby(player, HouseGame.Types.Type.BombCat);
                // The player leaves the scene but stays in the lobby until ChangeLobby at the end.
                player.SendRequest<SCRoomSceneExit>("room.scene.exit", new CSRoomSceneExit());
                break;
            case EveningActivity.Stage:
                player.JoinScene("main");
                Wait(test, player, 70);
                player.JoinScene("stage");
                break;
            // Handles Match and Race. The steps depend on each other: the team id is needed for
            // the invitation, and the resident gets five seconds to react before the search
            // begins.
            default:
                var team = player.SendRequest<SCGroupNew>("game.group.new", new CSGroupNew { Type = GameType.ParkourFree }).TeamId.Single();
                var mate = test.Park.Find(uid)!.Scene!.Players.OfType<Resident>().First(one => test.Park.Get<Residents>().IsAvailable(one));
                player.SendRequest<SCGameTeamInvite>("game.team.invite", new CSGameTeamInvite { TeamId = team, InviteeId = mate.Uid });
                test.Run(5);
                player.SendRequest<SCMatchBegin>("game.match.begin", new CSMatchBegin());
                test.Run(8);
                // Match ends here: the search is cancelled and the team dissolved, so the player
                // goes into the next evening without either.
                if (activity == EveningActivity.Match)
                {
                    player.SendRequest<SCMatchCancel>("game.match.cancel", new CSMatchCancel());
                    player.SendRequest<SCGroupRemove>("game.group.remove", new CSGroupRemove());
                    break;
                }
                // Recording must begin before the ready request, because the pushed message names
                // the scene to join. Single fails if it comes twice or not at all.
                var race = player.RecordPushes<SCMatchEnterPush>("game.match.enter_push");
                player.SendRequest<SCMatchReady>("game.match.ready", new CSMatchReady());
                test.Run(0.1);
                player.SendRequest<SCRoomSceneJoin>(
                    "game.scene.join", new CSRoomSceneJoin { SceneType = race.Single().SceneType, SceneUid = race.Single().SceneId });
                Assert.Equal(4, test.Park.Find(uid)!.Scene!.Players.Count);
                break;
        }
        Wait(test, player, 80);
        ChangeLobby(player, 0);
    }

    /// <summary>Lets time pass while a player does nothing, without losing the connection.</summary>
    private static void Wait(TestServer test, TestPlayer player, int seconds)
    {
        // Time moves in steps of five seconds with a ping after each, and a remainder is rounded
        // up. A value of 15 gives three steps and 80 gives sixteen, while 1 still runs five
        // seconds. Zero or less does nothing.
        for (; seconds > 0; seconds -= 5)
        {
            test.Run(5);
            player.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
        }
    }

    /// <summary>
    /// Saves the marriage under both uids, so that it can be found from either side. Both writes
    /// happen in one Invoke call, so other work of the park does not run between them.
    /// </summary>
    private static void MarryResident(TestServer test, long playerUid) => test.Park.Invoke(() =>
    {
        test.Park.Accounts.Save(playerUid, "couple", new Couple { Uid = ManUid, NickName = "小满" });
        test.Park.Accounts.Save(ManUid, "couple", new Couple { Uid = playerUid });
    });

    /// <summary>Makes a player leave their lobby and enter another one. With game 0, they only leave.</summary>
    private static void ChangeLobby(TestPlayer player, HouseGame.Types.Type game)
    {
        // Leaving is requested first in every case, even after an evening in which the player
        // joined no lobby.
        player.SendRequest<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        if (game != 0) player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)game });
    }

    /// <summary>
    /// Looks through every copy of the park. A resident who stands in two copies appears twice in
    /// the list, and one who stands in none is absent, so both make a comparison fail.
    /// </summary>
    private static List<string> ListResidents(TestServer test) =>
        [.. test.Park.Get<Scenes>().All.Where(scene => scene.Type == "park").SelectMany(scene => scene.Players).OfType<Resident>()
            .Select(one => $"{one.Uid} {one.Profile.Name}").Order()];
}
