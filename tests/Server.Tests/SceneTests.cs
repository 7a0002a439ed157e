/*
 * Checks what clients are told about scenes, lobbies and friends, and when. Most tests connect
 * clients, start recording a kind of push, act, let a little time run and then inspect the record.
 * Recording has to start before the action in question, and Run has to follow it so that timed
 * updates can go out. Two tests use the park's clock directly to show that one failing timer
 * callback does not stop other work.
 */
using DefProto;

namespace Server.Tests;

public class SceneTests
{
    [Fact]
    public void Players_in_a_scene_see_each_other_arrive_move_and_leave()
    {
        using var test = new TestServer();
        var (first, second) = (test.Connect(), test.Connect());
        var uid = first.LogIn("阿星").User.Uid;
        second.LogIn("小屿");
        var joins = first.RecordPushes<SCPlayerJoin>("room.player.join");
        var exits = first.RecordPushes<SCPlayerExit>("room.player.exit");
        var frames = second.RecordPushes<SCSceneUpdate>("room.scene.update");
        var rides = second.RecordPushes<SCFacilityStatePush>("room.facility.state_push");

        first.JoinScene();
        // Joining twice must not move the player to another copy of the park, where others can't find them.
        first.JoinScene();
        // The second player's answer already lists both players, which also shows that they share
        // one copy of the park.
        Assert.Equal(2, second.JoinScene().Players.Count);
        test.Run(0.2);
        // Only the arrival of the other player was pushed, although the recording began before the
        // first player's own two joins.
        Assert.Equal("小屿", Assert.Single(Assert.Single(joins).Players).NickName);
        Assert.Contains(2001, Assert.Single(rides).FerrisWheels.Keys);
        Assert.Equal(Stage.Types.State.Close, Assert.Single(frames).StageState);

        // Ten moves at intervals of 0.1 seconds should bring about one frame each. The range of 9
        // to 11 allows for a frame that falls just outside either end.
        frames.Clear();
        for (var i = 1; i <= 10; i++)
        {
            var place = new PlayerTransform { Position = new DefProto.Vector3 { X = i }, Speed = 2 };
            first.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = place });
            test.Run(0.1);
        }
        Assert.InRange(frames.Count, 9, 11);
        // The last frame must carry the last move, X = 10, and not an older one.
        Assert.Equal((uid, 10f), (frames[^1].Frame.Players[0].Uid, frames[^1].Frame.Players[0].Transform.Position.X));

        var shown = new PlayerState { Emoji = 3, Props = { new PlayerStateProps { PropsId = 1 } } };
        first.Link.Notify("room.player.update", new CSPlayerUpdate { State = shown });
        test.Run(0.2);
        var state = frames[^1].Frame.Players[0].State;
        Assert.Equal(3, state.Emoji);
        // The client sent no deadline, so the server must have set one in the future. The prop
        // that the client claimed to hold is dropped.
        Assert.True(state.EmojiDeadLine > test.Park.Clock.Milliseconds);
        Assert.Empty(state.Props);

        second.Link.Disconnect();
        test.Run(0.1);
        Assert.Single(exits);
    }

    [Fact]
    public void Player_returns_to_the_place_where_they_left_a_scene()
    {
        using var test = new TestServer();
        var player = test.Connect();
        var uid = player.LogIn("阿星").User.Uid;
        // Alternates between two scenes and leaves a different place in each. The loop below joins
        // again without moving, so park must still give 7 and main 3, which a single shared place
        // could not do.
        foreach (var (scene, x) in new[] { ("park", 7f), ("main", 3f), ("park", 7f), ("main", 3f) })
        {
            player.JoinScene(scene);
            player.Link.Notify(
                "room.player.update",
                new CSPlayerUpdate { Transform = new PlayerTransform { Position = new DefProto.Vector3 { X = x } } });
            test.Run(0.1);
        }
        foreach (var (scene, x) in new[] { ("park", 7f), ("main", 3f) })
        {
            player.JoinScene(scene);
            Assert.Equal(x, test.Park.Find(uid)!.Position.X);
        }
    }

    [Fact]
    public void Idle_player_is_told_that_the_stage_has_opened()
    {
        using var test = new TestServer();
        var player = test.Connect();
        var uid = player.LogIn("阿星").User.Uid;
        player.JoinScene("main");
        test.Run(0.2);
        // Recording starts after the updates that follow the arrival. The player then does
        // nothing, so the one frame expected below can come only from the change of the stage.
        var frames = player.RecordPushes<SCSceneUpdate>("room.scene.update");
        test.Park.Invoke(() => test.Park.Find(uid)!.Scene!.StageState = Stage.Types.State.Open);
        test.Run(0.5);
        Assert.Equal(Stage.Types.State.Open, Assert.Single(frames).StageState);
    }

    [Fact]
    public void Timers_keep_running_when_one_of_them_fails()
    {
        using var test = new TestServer();
        var (failing, running) = (0, 0);
        // The counter rises while the message is built, before the exception is thrown, so it
        // counts the failed runs too.
        test.Park.Clock.RunEvery(TimeSpan.FromSeconds(1), () => throw new InvalidOperationException($"{++failing}"));
        test.Park.Clock.RunEvery(TimeSpan.FromSeconds(1), () => running++);
        // The extra 0.1 seconds lets the third tick happen safely within the time but leaves the
        // fourth out.
        test.Run(3.1);
        Assert.Equal((3, 3), (failing, running));
        Assert.Equal(3, test.Failures.Count);
        test.Failures.Clear();
    }

    [Fact]
    public void Timer_handles_all_other_items_when_one_fails()
    {
        using var test = new TestServer();
        var done = new List<int>();
        // The numbers 1, 2 and 3 give 6 / -1 = -6, a division by zero and 6 / 1 = 6. The last
        // result appears only if the timer goes on after the failure.
        test.Park.Clock.RunEvery<int>(TimeSpan.FromSeconds(1), () => [1, 2, 3], number => done.Add(6 / (number - 2)));
        test.Run(1.1);
        Assert.Equal([-6, 6], done);
        Assert.Single(test.Failures);
        test.Failures.Clear();
    }

    [Fact]
    public void Resident_joins_the_lobby_of_a_player_who_has_never_entered_the_park()
    {
        using var test = new TestServer();
        var seats = new List<List<SCHouseGameUpdate>>();
        // Each player uses a different channel, so the three lobbies for the same game stay
        // separate and each needs a resident of its own. No player joins a scene here.
        foreach (var game in new[] { 20000001, 20000001, 20000001, 10006 })
        {
            var player = test.Connect();
            player.LogIn($"{seats.Count}");
            seats.Add(player.RecordPushes<SCHouseGameUpdate>("house.game.update"));
            player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = game, ChannelId = $"{seats.Count}" });
        }
        test.Run(5);
        // The latest update of each lobby must show two players, of whom only one is a connected
        // client.
        Assert.All(seats, told => Assert.Equal(2, told[^1].Players.Count));
    }

    [Fact]
    public void Resident_replaces_a_player_who_never_arrives_in_a_round()
    {
        using var test = new TestServer();
        var (quick, lost) = (test.Connect(), test.Connect());
        var told = quick.RecordPushes<SCHouseGameUpdate>("house.game.update");
        var rounds = quick.RecordPushes<SCGobangInfoPush>("room.gobang.info_push");
        foreach (var (player, name) in new[] { (quick, "阿星"), (lost, "小屿") })
        {
            player.LogIn(name);
            player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10006 });
            player.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        }
        quick.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        test.Run(0.1);
        var game = told[^1].GameData;
        // Only the first player goes to the scene of the round. The other one is ready in the
        // lobby but never sends this request.
        quick.SendRequest<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneUid = game.SceneUid, SceneType = game.SceneType });
        test.Run(20);
        // After 20 seconds the round still waits for the missing player. By 35 seconds it must
        // have begun with somebody else, so changing that waiting time in the server can break
        // either check.
        Assert.Empty(rounds);
        test.Run(15);
        Assert.Equal(2, rounds[^1].Players.Count);
        Assert.DoesNotContain(rounds[^1].Players.Values, player => player.Nickname == "小屿");
    }

    [Fact]
    public void Player_can_follow_a_friend_into_a_full_scene()
    {
        using var test = new TestServer();
        var scenes = new List<long>();
        // Logs in one player more than a scene holds. With a size of 3, four players would be
        // spread as three and one, which gives two scenes.
        for (var i = 0; i <= test.Park.Options.SceneSize; i++)
        {
            var player = test.Connect();
            player.LogIn($"{i}");
            scenes.Add(player.JoinScene().SceneDetail.SceneUid);
        }
        Assert.Equal(2, scenes.Distinct().Count());

        var friend = test.Connect();
        friend.LogIn("阿星");
        // Naming the scene's uid asks for that very copy, the first one, which is full by now.
        var join = new CSRoomSceneJoin { SceneUid = scenes[0], SceneType = "park" };
        Assert.Equal(scenes[0], friend.SendRequest<SCRoomSceneJoin>("game.scene.join", join).SceneDetail.SceneUid);
    }

    [Fact]
    public void Client_can_move_only_its_own_player_and_the_bots_assigned_to_it()
    {
        using var test = new TestServer();
        var (own, other) = (test.Connect(), test.Connect());
        own.LogIn("阿星");
        other.LogIn("小屿");
        own.JoinScene();
        other.JoinScene();
        // Relies on the order of login: the first player belongs to the own client, and the last
        // one plays the part of the bot.
        var (keeper, bot) = (test.Park.Players.First(), test.Park.Players.Last());
        var start = bot.Position.X;
        var move = new CSPlayerUpdate
        {
            AiPlayerId = bot.Uid, Transform = new PlayerTransform { Position = new DefProto.Vector3 { X = 5 } }
        };

        own.Link.Notify("room.player.update", move);
        // Without an assignment the message is ignored altogether. It must not move the sender's
        // own player instead.
        Assert.Equal((start, 0), (bot.Position.X, keeper.Position.X));
        bot.Simulator = keeper;
        own.Link.Notify("room.player.update", move);
        Assert.Equal((5, 0), (bot.Position.X, keeper.Position.X));

        // The assignment ends when the bot leaves the scene.
        foreach (var scene in new[] { "main", "park" }) other.JoinScene(scene);
        // The position is read again, because leaving and returning may have changed it. The new
        // target of 9 then differs from the 5 used before, so a move would be noticed.
        start = bot.Position.X;
        move.Transform.Position.X = 9;
        own.Link.Notify("room.player.update", move);
        Assert.Equal(start, bot.Position.X);
    }

    [Theory]
    [InlineData("game.scene.join", "OBE-001")]
    [InlineData("room.nowhere", "OBE-003")]
    public void Forbidden_or_unknown_request_is_rejected_at_once(string route, string code)
    {
        // The client does not log in. The first route exists but is refused in that state, while
        // the second is unknown, and each has its own error code.
        using var test = new TestServer();
        Assert.Equal(code, test.Connect().GetRequestError<SCRoomSceneJoin>(route, new CSRoomSceneJoin { SceneType = "park" }));
    }

    [Fact]
    public void Player_in_a_large_park_is_not_told_that_a_blocked_friend_has_arrived()
    {
        using var test = new TestServer();
        // These thirteen players only log in. Together with Anna and Ben, they bring the park to
        // fifteen.
        for (var i = 0; i < 13; i++) test.Connect().LogIn($"{i}");
        var (anna, ben) = (test.Connect(), test.Connect());
        var (annaUid, benUid) = (anna.LogIn("anna").User.Uid, ben.LogIn("ben").User.Uid);
        // Each asks the other, so the two are friends before Anna blocks Ben. Without the
        // friendship, the missing notice would prove nothing about blocking.
        anna.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = benUid });
        ben.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = annaUid });
        anna.SendRequest<ImDone>("im.friend.block", new ImBlock { Account = "ben" });
        var notices = anna.RecordPushes<SCGameMsgPush>("game.msg.push");
        ben.JoinScene();
        test.Run(0.1);
        Assert.DoesNotContain(notices, notice => notice.Content.Contains("来到了乐园", StringComparison.Ordinal));
    }

    [Fact]
    public void Friend_request_is_delivered_when_the_player_arrives_in_a_scene()
    {
        using var test = new TestServer();
        var (anna, ben) = (test.Connect(), test.Connect());
        var uid = anna.LogIn("安娜").User.Uid;
        ben.LogIn("本");
        anna.JoinScene();
        // Anna stays connected but is in no scene, so the request cannot be shown yet.
        anna.SendRequest<SCRoomSceneExit>("room.scene.exit", new CSRoomSceneExit());
        var asked = anna.RecordPushes<ImFriendRequest>("im.friend.asked");
        ben.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
        test.Run(0.1);
        Assert.Empty(asked);
        anna.JoinScene();
        test.Run(0.1);
        // The waiting request arrives after she joins, and exactly once.
        Assert.Equal("本", Assert.Single(asked).Name);
    }
}
