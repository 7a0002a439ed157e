using DefProto;
using Couple = DefProto.Player.Types.Couple;
using GameType = DefProto.Game.Types.Type;

namespace Server.Tests;

public sealed class ResidentTests
{
    private const long Man = 800_001;
    private const int FerrisWheel = 2001;

    public enum Evening
    {
        Dog,
        Lobby,
        Match,
        Race,
        Stage,
    }

    /// <summary>The player is away for so long that the empty park closes, and opens again when they return.</summary>
    [Theory]
    [InlineData(Evening.Dog)]
    [InlineData(Evening.Lobby)]
    [InlineData(Evening.Match)]
    [InlineData(Evening.Race)]
    [InlineData(Evening.Stage)]
    public void After_an_evening_elsewhere_everybody_is_there_again_and_nobody_has_changed(Evening evening)
    {
        using var test = new TestServer(residents: 12);
        var anna = test.Connect();
        anna.Enter("Anna");
        anna.Join();
        var before = People(test);
        Assert.Equal(16, before.Count);
        for (var i = 0; i < 3; i++)
        {
            Spend(test, anna, evening);
            anna.Join();
            Wait(test, anna, 15);
            Assert.Equal(before, People(test));
            // Residents who are busy in the park must be on a ride.
            Assert.All(test.Park.Get<Residents>().All.Where(one => one is { IsOccupied: true, Scene.Type: "park" }), one =>
                Assert.NotNull(test.Park.Get<Facilities>().FindRide(one.Scene!, one)));
        }
    }

    /// <summary>The resident 小满 spends time with Ben when Anna, another friend, invites her to two games.</summary>
    [Theory]
    [InlineData("wheel")]
    [InlineData("talk")]
    [InlineData("dog")]
    [InlineData("lobby")]
    public void Nobody_is_taken_away_from_somebody_else(string company)
    {
        using var test = new TestServer(residents: 12);
        var (anna, ben) = (test.Connect(), test.Connect());
        foreach (var (player, name) in new[] { (ben, "Ben"), (anna, "Anna") })
        {
            player.Enter(name);
            player.Join();
        }
        var resident = test.Park.Get<Residents>().Find(Man)!;
        var friend = test.Park.Players.Single(player => player.Account.Name == "Ben");
        var mate = test.Park.Players.Single(player => player.Account.Name == "Anna");
        anna.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = Man });
        test.Run(6);
        while (!test.Park.Get<Residents>().IsAvailable(resident, friend)) test.Run(1);
        test.Park.Invoke(() => friend.Transform = new PlayerTransform { Position = resident.Position });
        switch (company)
        {
            case "wheel":
                ben.Ask<SCFacilityStart>(
                    "room.facility.start", new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = FerrisWheel, InviteUid = Man });
                test.Run(6);
                break;
            case "talk":
                ben.Ask<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = Man });
                test.Run(2);
                break;
            case "dog":
                Marry(test, friend.Uid);
                ben.Join("pet_home");
                break;
            default:
                Marry(test, friend.Uid);
                Sit(ben, HouseGame.Types.Type.Qualifying);
                test.Run(5);
                break;
        }
        Assert.True(IsWith(friend));
        Sit(anna, HouseGame.Types.Type.Qualifying);
        Sit(anna, HouseGame.Types.Type.BombCat);
        test.Run(10);
        Assert.True(IsWith(friend));
        Assert.False(test.Park.Get<Residents>().IsAvailable(resident, mate));

        // The resident must be available again when Ben has left, at the latest after a whole turn of the Ferris wheel.
        ben.Link.Dispose();
        for (var second = 0; second < 90 && !test.Park.Get<Residents>().IsAvailable(resident, mate); second++) test.Run(1);
        Assert.True(test.Park.Get<Residents>().IsAvailable(resident, mate));

        bool IsWith(Player player) => !test.Park.Get<Residents>().IsAvailable(resident)
            && (resident.Scene == player.Scene || test.Park.Get<Lobbies>().Find(player)?.SeatOf(resident) is not null);
    }

    /// <summary>The resident 小满 is talking to Anna or riding the Ferris wheel, but has to come when Ben, her partner, needs her.</summary>
    [Theory]
    [InlineData(true, false)]
    [InlineData(true, true)]
    [InlineData(false, false)]
    [InlineData(false, true)]
    public void For_their_own_partner_everybody_has_time(bool talks, bool toDog)
    {
        using var test = new TestServer(residents: 12);
        var (anna, ben) = (test.Connect(), test.Connect());
        foreach (var (player, name) in new[] { (ben, "Ben"), (anna, "Anna") })
        {
            player.Enter(name);
            player.Join();
        }
        var resident = test.Park.Get<Residents>().Find(Man)!;
        var partner = test.Park.Players.Single(player => player.Account.Name == "Ben");
        var friend = test.Park.Players.Single(player => player.Account.Name == "Anna");
        while (!test.Park.Get<Residents>().IsAvailable(resident)) test.Run(1);
        Marry(test, partner.Uid);
        test.Park.Invoke(() => friend.Transform = new PlayerTransform { Position = resident.Position });
        if (talks) anna.Ask<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = Man });
        else test.Park.Invoke(() => test.Park.Get<Facilities>().Start(
            resident, resident.Scene!, new CSFacilityStart { Type = FacilityType.TferrisWheel, Id = FerrisWheel }));
        test.Run(2);
        Assert.False(test.Park.Get<Residents>().IsAvailable(resident));
        if (toDog) ben.Join("pet_home");
        else Sit(ben, HouseGame.Types.Type.Qualifying);
        test.Run(5);
        Assert.True(toDog ? resident.Scene == partner.Scene : test.Park.Get<Lobbies>().Find(partner)!.SeatOf(resident) is not null);
    }

    /// <summary>Nothing may stand so close to the exit of a ride that residents can't walk away from it.</summary>
    [Fact]
    public void From_every_exit_people_walk_on()
    {
        using var test = new TestServer(residents: 1);
        var anna = test.Connect();
        anna.Enter("Anna");
        anna.Join();
        var resident = test.Park.Get<Residents>().All.Single(one => one.Scene is not null);
        foreach (var exit in resident.Scene!.Map.Objects.Where(thing => thing.Name == "Exit").Select(thing => thing.Transform.Position)
            .ToList())
        {
            // Wait until the resident stands still, because then they have no destination yet.
            while (resident.Transform.Speed > 0) test.Run(0.1);
            test.Park.Invoke(() => resident.Transform = new PlayerTransform { Position = exit });
            for (var second = 0; second < 60 && resident.Position == exit; second++) Wait(test, anna, 1);
            Assert.NotEqual(exit, resident.Position);
        }
    }

    private static void Spend(TestServer test, TestPlayer anna, Evening evening)
    {
        var uid = test.Park.Players.Single().Uid;
        switch (evening)
        {
            case Evening.Dog:
                Marry(test, uid);
                anna.Join("pet_home");
                Assert.Equal(2, test.Park.Find(uid)!.Scene!.Players.Count);
                break;
            case Evening.Lobby:
                Sit(anna, HouseGame.Types.Type.BombCat);
                anna.Ask<SCRoomSceneExit>("room.scene.exit", new CSRoomSceneExit());
                break;
            case Evening.Stage:
                anna.Join("main");
                Wait(test, anna, 70);
                anna.Join("stage");
                break;
            default:
                var team = anna.Ask<SCGroupNew>("game.group.new", new CSGroupNew { Type = GameType.ParkourFree }).TeamId.Single();
                var mate = test.Park.Find(uid)!.Scene!.Players.OfType<Resident>().First(one => test.Park.Get<Residents>().IsAvailable(one));
                anna.Ask<SCGameTeamInvite>("game.team.invite", new CSGameTeamInvite { TeamId = team, InviteeId = mate.Uid });
                test.Run(5);
                anna.Ask<SCMatchBegin>("game.match.begin", new CSMatchBegin());
                test.Run(8);
                if (evening == Evening.Match)
                {
                    anna.Ask<SCMatchCancel>("game.match.cancel", new CSMatchCancel());
                    anna.Ask<SCGroupRemove>("game.group.remove", new CSGroupRemove());
                    break;
                }
                var race = anna.Hear<SCMatchEnterPush>("game.match.enter_push");
                anna.Ask<SCMatchReady>("game.match.ready", new CSMatchReady());
                test.Run(0.1);
                anna.Ask<SCRoomSceneJoin>(
                    "game.scene.join", new CSRoomSceneJoin { SceneType = race.Single().SceneType, SceneUid = race.Single().SceneId });
                Assert.Equal(4, test.Park.Find(uid)!.Scene!.Players.Count);
                break;
        }
        Wait(test, anna, 80);
        Sit(anna, 0);
    }

    /// <summary>Lets time pass while a player does nothing, without losing the connection.</summary>
    private static void Wait(TestServer test, TestPlayer player, int seconds)
    {
        for (; seconds > 0; seconds -= 5)
        {
            test.Run(5);
            player.Ask<SCPing>("gateway.connector.ping", new CSPing());
        }
    }

    private static void Marry(TestServer test, long uid) => test.Park.Invoke(() =>
    {
        test.Park.Accounts.Save(uid, "couple", new Couple { Uid = Man, NickName = "小满" });
        test.Park.Accounts.Save(Man, "couple", new Couple { Uid = uid });
    });

    /// <summary>Leaves the player's lobby, and then enters the lobby of a game unless the game is 0.</summary>
    private static void Sit(TestPlayer player, HouseGame.Types.Type game)
    {
        player.Ask<SCHouseExit>("house.house.exit", new CSHouseExit { Force = true });
        if (game != 0) player.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = (long)game });
    }

    private static List<string> People(TestServer test) =>
        [.. test.Park.Get<Scenes>().All.Where(scene => scene.Type == "park").SelectMany(scene => scene.Players).OfType<Resident>()
            .Select(one => $"{one.Uid} {one.Profile.Name}").Order()];
}
