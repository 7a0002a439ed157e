using DefProto;

namespace Server.Tests;

public class SceneTests
{
    [Fact]
    public void Players_of_a_scene_see_each_other_come_walk_and_go()
    {
        using var test = new TestServer();
        var (first, second) = (test.Connect(), test.Connect());
        var uid = first.Enter("阿星").User.Uid;
        second.Enter("小屿");
        var joins = first.Hear<SCPlayerJoin>("room.player.join");
        var exits = first.Hear<SCPlayerExit>("room.player.exit");
        var frames = second.Hear<SCSceneUpdate>("room.scene.update");
        var rides = second.Hear<SCFacilityStatePush>("room.facility.state_push");

        first.Join();
        // Joining twice must not put the player into a second scene, where others can't find them.
        first.Join();
        Assert.Equal(2, second.Join().Players.Count);
        test.Run(0.2);
        Assert.Equal("小屿", Assert.Single(Assert.Single(joins).Players).NickName);
        Assert.Contains(2001, Assert.Single(rides).FerrisWheels.Keys);
        Assert.Equal(Stage.Types.State.Close, Assert.Single(frames).StageState);

        frames.Clear();
        for (var i = 1; i <= 10; i++)
        {
            var place = new PlayerTransform { Position = new DefProto.Vector3 { X = i }, Speed = 2 };
            first.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = place });
            test.Run(0.1);
        }
        Assert.InRange(frames.Count, 9, 11);
        Assert.Equal((uid, 10f), (frames[^1].Frame.Players[0].Uid, frames[^1].Frame.Players[0].Transform.Position.X));

        var shown = new PlayerState { Emoji = 3, Props = { new PlayerStateProps { PropsId = 1 } } };
        first.Link.Notify("room.player.update", new CSPlayerUpdate { State = shown });
        test.Run(0.2);
        var state = frames[^1].Frame.Players[0].State;
        Assert.Equal(3, state.Emoji);
        Assert.True(state.EmojiDeadLine > test.Park.Clock.Milliseconds);
        Assert.Empty(state.Props);

        second.Link.Disconnect();
        test.Run(0.1);
        Assert.Single(exits);
    }

    [Fact]
    public void Who_comes_back_from_another_scene_stands_where_they_left_this_one()
    {
        using var test = new TestServer();
        var player = test.Connect();
        var uid = player.Enter("阿星").User.Uid;
        foreach (var (scene, there) in new[] { ("park", 7f), ("main", 3f), ("park", 7f), ("main", 3f) })
        {
            player.Join(scene);
            player.Link.Notify(
                "room.player.update",
                new CSPlayerUpdate { Transform = new PlayerTransform { Position = new DefProto.Vector3 { X = there } } });
            test.Run(0.1);
        }
        foreach (var (scene, there) in new[] { ("park", 7f), ("main", 3f) })
        {
            player.Join(scene);
            Assert.Equal(there, test.Park.Find(uid)!.Position.X);
        }
    }

    [Fact]
    public void Frames_tell_of_the_stage_even_when_nobody_moves()
    {
        using var test = new TestServer();
        var player = test.Connect();
        var uid = player.Enter("阿星").User.Uid;
        player.Join("main");
        test.Run(0.2);
        var frames = player.Hear<SCSceneUpdate>("room.scene.update");
        test.Park.Invoke(() => test.Park.Find(uid)!.Scene!.StageState = Stage.Types.State.Open);
        test.Run(0.5);
        Assert.Equal(Stage.Types.State.Open, Assert.Single(frames).StageState);
    }

    [Fact]
    public void A_failing_timer_stops_neither_itself_nor_the_others()
    {
        using var test = new TestServer();
        var (failing, running) = (0, 0);
        test.Park.Clock.Every(TimeSpan.FromSeconds(1), () => throw new InvalidOperationException($"{++failing}"));
        test.Park.Clock.Every(TimeSpan.FromSeconds(1), () => running++);
        test.Run(3.1);
        Assert.Equal((3, 3), (failing, running));
        Assert.Equal(3, test.Failures.Count);
        test.Failures.Clear();
    }

    [Fact]
    public void What_fails_for_one_of_many_is_done_for_the_others()
    {
        using var test = new TestServer();
        var done = new List<int>();
        test.Park.Clock.Every<int>(TimeSpan.FromSeconds(1), () => [1, 2, 3], number => done.Add(6 / (number - 2)));
        test.Run(1.1);
        Assert.Equal([-6, 6], done);
        Assert.Single(test.Failures);
        test.Failures.Clear();
    }

    /// <summary>These players enter a lobby without having been in the park.</summary>
    [Fact]
    public void Residents_come_into_every_lobby_whoever_begins_in_the_ranked_one()
    {
        using var test = new TestServer();
        var seats = new List<List<SCHouseGameUpdate>>();
        foreach (var game in new[] { 20000001, 20000001, 20000001, 10006 })
        {
            var player = test.Connect();
            player.Enter($"{seats.Count}");
            seats.Add(player.Hear<SCHouseGameUpdate>("house.game.update"));
            player.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = game, ChannelId = $"{seats.Count}" });
        }
        test.Run(5);
        Assert.All(seats, told => Assert.Equal(2, told[^1].Players.Count));
    }

    [Fact]
    public void A_resident_plays_for_whoever_never_arrives_in_a_round()
    {
        using var test = new TestServer();
        var (quick, lost) = (test.Connect(), test.Connect());
        var told = quick.Hear<SCHouseGameUpdate>("house.game.update");
        var rounds = quick.Hear<SCGobangInfoPush>("room.gobang.info_push");
        foreach (var (player, name) in new[] { (quick, "阿星"), (lost, "小屿") })
        {
            player.Enter(name);
            player.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10006 });
            player.Ask<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        }
        quick.Ask<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        test.Run(0.1);
        var game = told[^1].GameData;
        quick.Ask<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneUid = game.SceneUid, SceneType = game.SceneType });
        test.Run(20);
        Assert.Empty(rounds);
        test.Run(15);
        Assert.Equal(2, rounds[^1].Players.Count);
        Assert.DoesNotContain(rounds[^1].Players.Values, player => player.Nickname == "小屿");
    }

    [Fact]
    public void A_full_scene_is_followed_by_another_and_can_still_be_asked_for()
    {
        using var test = new TestServer();
        var scenes = new List<long>();
        for (var i = 0; i <= test.Park.Options.SceneSize; i++)
        {
            var player = test.Connect();
            player.Enter($"{i}");
            scenes.Add(player.Join().SceneDetail.SceneUid);
        }
        Assert.Equal(2, scenes.Distinct().Count());

        var friend = test.Connect();
        friend.Enter("阿星");
        var join = new CSRoomSceneJoin { SceneUid = scenes[0], SceneType = "park" };
        Assert.Equal(scenes[0], friend.Ask<SCRoomSceneJoin>("game.scene.join", join).SceneDetail.SceneUid);
    }

    [Fact]
    public void A_client_moves_nobody_but_itself_and_the_bots_it_was_given()
    {
        using var test = new TestServer();
        var (own, other) = (test.Connect(), test.Connect());
        own.Enter("阿星");
        other.Enter("小屿");
        own.Join();
        other.Join();
        var (keeper, bot) = (test.Park.Players.First(), test.Park.Players.Last());
        var start = bot.Position.X;
        var move = new CSPlayerUpdate
        {
            AiPlayerId = bot.Uid, Transform = new PlayerTransform { Position = new DefProto.Vector3 { X = 5 } }
        };

        own.Link.Notify("room.player.update", move);
        Assert.Equal((start, 0), (bot.Position.X, keeper.Position.X));
        bot.Simulator = keeper;
        own.Link.Notify("room.player.update", move);
        Assert.Equal((5, 0), (bot.Position.X, keeper.Position.X));
    }

    [Theory]
    [InlineData("game.scene.join", "OBE-001")]
    [InlineData("room.nowhere", "OBE-003")]
    public void What_is_not_allowed_or_unknown_is_refused_at_once(string route, string code)
    {
        using var test = new TestServer();
        Assert.Equal(code, test.Connect().Refused<SCRoomSceneJoin>(route, new CSRoomSceneJoin { SceneType = "park" }));
    }

    [Fact]
    public void Who_is_asked_for_a_friendship_on_the_way_hears_of_it_on_arrival()
    {
        using var test = new TestServer();
        var (anna, ben) = (test.Connect(), test.Connect());
        var uid = anna.Enter("安娜").User.Uid;
        ben.Enter("本");
        anna.Join();
        anna.Ask<SCRoomSceneExit>("room.scene.exit", new CSRoomSceneExit());
        var asked = anna.Hear<ImFriendRequest>("im.friend.asked");
        ben.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
        test.Run(0.1);
        Assert.Empty(asked);
        anna.Join();
        test.Run(0.1);
        Assert.Equal("本", Assert.Single(asked).Name);
    }
}
