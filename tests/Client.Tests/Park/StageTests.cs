/*
 * Plays through the stage scene with complete clients and a server in one simulated park, covering
 * performers, contest host, residents, chairs, chat and votes. A typical test lets players join,
 * brings them to the stage, acts through one client inside Do, and then lets the park run until
 * another client shows the result. Checking on a different client matters because the change must
 * have travelled through the server to get there. Nothing advances between Do calls unless the
 * park runs, so each wait belongs to the step before it. JoinAndOpenStage prepares most of the
 * tests, and the host it returns may open, close and clear the stage. The stage floor lies at
 * about Y 1.2 and the audience at about Y 0, so height tells the two apart.
 */
namespace Client.Tests.Park;

public sealed class StageTests
{
    [Fact]
    public void Player_counts_as_a_performer_only_while_they_are_on_the_stage()
    {
        using var park = new TestPark();
        var (ben, anna) = (park.Join("ben"), park.Join("anna"));
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            // Windows that are open after joining would otherwise be on top when later steps press
            // buttons by their text.
            player.Do(() => UIManager.Instance.ClearPopUpWindows());
            TravelTo(player, SceneType.StageScene);
        }
        park.MakeContestHost(ben);
        // Ben stands in the place where performers appear, so others must appear beside him.
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 1.2f, 29)));
        // The refusal comes first, because after a yes Anna would already be a performer and the
        // walk from Z 22 would no longer lead to the question.
        foreach (var answer in new[] { "否", "是" })
        {
            anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 22)));
            park.Run(0.1);
            anna.Do(() => anna.Self!.moveVector = new System.Numerics.Vector2(0, 1));
            park.RunUntil(() => anna.Self!.IsFrozen);
            // The joystick keeps its value until it is reset. Without this line she would go on
            // walking towards the stage as soon as the answer releases her.
            anna.Do(() => anna.Self!.moveVector = default);
            anna.Press(answer);
            // A player who answers no must stay off the stage.
            park.Run(0.3);
            if (answer == "否") Assert.InRange(anna.Self!.Transform.Position.Y, -0.02f, 0.1f);
        }
        // Ben's client is asked, so this passes only once the server has told others about the new
        // performer.
        park.RunUntil(() => ben.Do(() => DataManager.Instance.IsPlayerOnStage(anna.Uid)));
        park.Run(0.3);
        Assert.True(anna.Self!.Transform.Position.Y > 1, $"She stands at {anna.Self.Transform.Position}.");
        // Ben occupies the arrival place at (0, 1.2, 29). At least 0.8 of distance shows that Anna
        // was moved aside, and at most 3 that she still arrived near it.
        Assert.InRange(Vector3.Distance(anna.Self.Transform.Position, ben.Self!.Transform.Position), 0.8f, 3);

        ben.Do(() => GameService.Instance.SendCSSceneChat("加油", DefProto.CSSceneChat.Types.Type.Normal));
        foreach (var player in new[] { anna, ben }) park.RunUntil(() => player.ReadTexts().Contains("ben:加油"));

        // Performers must be able to use the phoenix statue on the stage.
        var phoenix = anna.Do(() => anna.World.Find("PhoenixStatueFix"))!;
        anna.Do(() => anna.Self!.ForceSetPosition(phoenix.Transform.Position + new Vector3(2, 0, 0)));
        park.Run(0.2);
        // Single throws unless exactly one tip is visible, so this also checks that nothing else
        // on the stage offers an interaction at this spot.
        anna.Press(anna.World.FindAll<InteractiveTip>().Single().OnClickInteractive);
        park.RunUntil(() => anna.Window is SendGiftFixController);

        // Performers who return from another scene or a lobby must be part of the audience.
        foreach (var comeBack in (Action[])[ComeBackFromPark, ComeBackFromLobby])
        {
            comeBack();
            // The audience arrives near the origin while performers stand around Z 29, so a length
            // of at most 3 rules out that she came back onto the stage.
            Assert.InRange(anna.Self!.Transform.Position.Length(), 0, 3);
            anna.Do(() => GameService.Instance.EnterStage());
            park.RunUntil(() => ben.Do(() => DataManager.Instance.IsPlayerOnStage(anna.Uid)));
            // Puts her back among the performers' places, so that the next way of returning again
            // starts from the stage. After the last round it gives ExitStage a position on the
            // stage to move her away from.
            anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 1.2f, 29)));
            park.Run(0.5);
        }

        anna.Do(() => GameService.Instance.ExitStage());
        park.RunUntil(() => !ben.Do(() => DataManager.Instance.IsPlayerOnStage(anna.Uid)));
        park.Run(0.1);
        // Leaving must also move her: from Z 29 down to the ground in front of the stage, between
        // about 8 and 17.
        Assert.InRange(anna.Self!.Transform.Position.Z, 7.9f, 17.1f);

        // Only performers who stay on the stage get applause.
        foreach (var stays in new[] { false, true })
        {
            // Lets the effects of the previous entrance or exit pass before recording starts.
            // RecordSounds returns a new list that holds only sounds starting after the call, so
            // the rounds don't mix.
            park.Run(3);
            var sounds = ben.RecordSounds();
            anna.Do(() => GameService.Instance.EnterStage());
            park.Run(0.5);
            // In the first round she leaves after 0.5 seconds and the remaining 3 seconds must
            // stay without applause. In the second she is on the stage for all 3.5 seconds and Ben
            // must hear it.
            if (!stays) anna.Do(() => GameService.Instance.ExitStage());
            park.Run(3);
            Assert.Equal(stays, sounds.Contains("applause"));
        }

        void ComeBackFromPark()
        {
            TravelTo(anna, SceneType.ParkScene);
            TravelTo(anna, SceneType.StageScene);
        }

        void ComeBackFromLobby()
        {
            ben.Do(() => GameService.Instance.ControlStage(shouldOpen: true));
            park.Run(0.5);
            anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
            park.WaitForLobby(anna);
            // Going back is tried only once she has joined a team, so that the way out includes
            // leaving that team with the second button.
            park.RunUntil(() => anna.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
            anna.Press("‹ 返回");
            park.Run(0.5);
            anna.Press("离开");
            park.RunUntil(() => anna.Self is not null);
        }

        void TravelTo(ParkPlayer player, SceneType scene)
        {
            player.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
            // SwitchScene only starts the journey. The character is checked first because it can
            // be missing while scenes change, and the scene type alone could already match before
            // she has a character.
            park.RunUntil(() => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene);
        }
    }

    [Fact]
    public void Player_is_asked_before_they_follow_a_friend_onto_or_off_the_stage()
    {
        using var park = new TestPark();
        var (ben, anna) = (park.Join("ben"), park.Join("anna"));
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            player.Do(() => UIManager.Instance.ClearPopUpWindows());
            player.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null));
            park.RunUntil(
                () => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
        }
        // The order matters: the first place is on the stage and the second in the audience at Z
        // 12. Anna must have gone up in the first round to be asked about leaving in the second.
        foreach (var place in (Vector3[])[new(0, 1.2f, 29), new(0, 0, 12)])
        {
            ben.Do(() => ben.Self!.ForceSetPosition(place));
            // FollowPlayer runs in Anna's client, so Ben's new position needs time to arrive
            // there.
            park.Run(1);
            Assert.True(anna.Do(() => GameManager.Instance.FollowPlayer(ben.Uid)));
            park.RunUntil(() => anna.Self!.IsFrozen);
            anna.Press("是");
            Assert.True(anna.Self!.IsFrozen, "She walks on before the answer is there.");
            // The height of the place gives the expected state: 1.2 means she must become a
            // performer, 0 means she must stop being one.
            park.RunUntil(() => ben.Do(() => DataManager.Instance.IsPlayerOnStage(anna.Uid)) == place.Y > 0);
            park.Run(1);
        }
    }

    [Fact]
    public void Residents_stay_off_the_stage_after_the_contest_host_removes_them()
    {
        using var park = new TestPark(residents: 9);
        var (anna, _) = JoinAndOpenStage(park);
        park.RunUntil(() => GetPerformers().Length == 3);
        // GetPerformers is evaluated once and returns a copy, so the loop still reaches all three
        // singers while the list shrinks with each removal.
        foreach (var singer in GetPerformers()) anna.Do(() => GameService.Instance.KickStage(singer));
        // An empty stage right after the removal would prove little. Eight seconds give residents
        // the opportunity to climb back up.
        park.Run(8);
        Assert.Empty(GetPerformers());

        long[] GetPerformers() => anna.Do(() => DataManager.Instance.stagePlayers.ToArray());
    }

    [Fact]
    public void Resident_leaves_the_stage_when_a_player_performs_in_front_of_them()
    {
        using var park = new TestPark(residents: 9);
        var (_, ben) = JoinAndOpenStage(park);
        // No player has entered the stage yet, so the three performers are residents, and the
        // first one can serve as the one to be hidden.
        park.RunUntil(() => ben.Self is not null && GetPerformers().Length == 3);
        var hiddenResident = GetPerformers()[0];
        ben.Do(() => GameService.Instance.EnterStage());
        park.RunUntil(() => GetPerformers().Contains(ben.Uid));
        // Taking over the resident's X and standing at Z 28, closer to the audience, puts Ben
        // directly in front of them. He must be a performer before this, hence the wait above.
        ben.Do(() => ben.Self!.ForceSetPosition(
            new Vector3(GameManager.Instance.GetPlayer(hiddenResident)!.Transform.Position.X, 1.2f, 28)));
        park.Run(5);
        Assert.DoesNotContain(hiddenResident, GetPerformers());

        long[] GetPerformers() => ben.Do(() => DataManager.Instance.stagePlayers.ToArray());
    }

    [Fact]
    public void Player_is_told_that_the_stage_is_full_and_can_walk_away()
    {
        using var park = new TestPark(residents: 12);
        var scenes = park.Server.Get<Server.Scenes>();
        var (_, ben) = JoinAndOpenStage(park);
        park.RunUntil(() => ben.Self is not null && ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
        // The question has to be open before the stage fills up. Walking up to a stage that is
        // already full would test a different moment.
        WalkToStageEdge(park, ben, new Vector3(0, 0, 22), 1);
        // These are the server's own scenes. The ten who enter below are taken from the park, and
        // the list is copied first because entering the stage can change who is in it.
        var stage = scenes.All.First(scene => scene.Type == "stage");
        // Fill the stage with players, because residents would make room for another performer.
        foreach (var other in scenes.All.First(scene => scene.Type == "park").Players.Take(10).ToArray())
            park.Server.Invoke(() =>
                park.Server.Get<Server.Stages>().EnterStage(new Server.Player(other.Account, null), stage, new DefProto.CSStageEnter()));
        // There was still room when the question appeared, so the refusal can only come as a reply
        // to this answer.
        ben.Press("是");
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "当前舞台人数过多"));
        // Being refused must release him as well, and he must still stand on the ground rather
        // than on the stage.
        Assert.False(ben.Self!.IsFrozen);
        Assert.InRange(ben.Self.Transform.Position.Y, -0.02f, 0.1f);
    }

    [Fact]
    public void Question_about_leaving_the_stage_closes_when_the_contest_host_removes_the_player()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinAndOpenStage(park);
        park.RunUntil(() => ben.Self is not null && ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
        EnterStage();
        // Starts on the stage and walks towards the audience, so the question that stops him is
        // the one about leaving.
        WalkToStageEdge(park, ben, new Vector3(0, 1.2f, 27), -1);
        RemoveFromStage();
        park.Run(0.5);
        // WalkToStageEdge closed the other windows before the question came up, so having no
        // window now means that the question itself is gone.
        Assert.Null(ben.Window);
        Assert.False(ben.Self!.IsFrozen);
        // The player's own request to leave the stage may arrive after they have been removed.
        ben.Do(() => GameService.Instance.ExitStage());
        park.Run(3);
        // Entering and being removed once more shows that the late request to leave did not spoil
        // his state on the server.
        EnterStage();
        RemoveFromStage();

        void EnterStage()
        {
            ben.Do(() => GameService.Instance.EnterStage());
            // The host's client must know him as a performer before she removes him. Otherwise the
            // removal could overtake his entrance.
            park.RunUntil(() => anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
            park.Run(0.5);
        }

        void RemoveFromStage()
        {
            anna.Do(() => GameService.Instance.KickStage(ben.Uid));
            park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "你被主持人请离舞台"));
        }
    }

    [Fact]
    public void Player_invited_to_the_stage_arrives_in_the_woods_when_the_stage_has_just_closed()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinAndOpenStage(park);
        // Ben never switches to this scene himself. Opening the stage brings him here from the
        // woods.
        park.RunUntil(() => ben.Self is not null && GetSceneType(ben) == SceneType.StageScene);
        var carl = park.Join("carl");
        ben.Do(() => GameService.Instance.CSUserSceneInvite(ben.Uid, carl.Uid, new DefProto.Scene { SceneType = "stage" }, ""));
        park.RunUntil(() => carl.World.FindFirst<UIMsgSecondaryBtnItem>() is not null);
        carl.AnswerQuestion("立即前往");
        // Closing follows directly on Carl's answer, so his journey to the stage and the end of
        // the stage overlap.
        anna.Do(() => GameService.Instance.ControlStage(shouldOpen: false));
        park.RunUntil(() => ben.Self is not null && GetSceneType(ben) == SceneType.MainScene);
        // See returns null for someone in another scene, so finding Ben, who is in the woods by
        // now, proves that Carl arrived there too.
        park.RunUntil(() => carl.Self is not null && carl.See(ben) is not null);

        // A player who ends up at the closed stage must be able to return to the woods.
        carl.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null));
        park.RunUntil(() => carl.Self is not null && GetSceneType(carl) == SceneType.StageScene);
        carl.Press("传送");
        carl.Press("森林广场");
        park.RunUntil(() => carl.Self is not null && carl.See(ben) is not null);

        static SceneType GetSceneType(ParkPlayer player) => player.Do(() => SceneMan.Instance.GetCurrentSceneType());
    }

    [Fact]
    public void Chairs_for_listeners_are_visible_to_everyone_during_a_singing_contest()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinAndOpenStage(park);
        park.RunUntil(() => IsInStageScene(anna) && IsInStageScene(ben));
        StartContest();
        park.RunUntil(() => CountChairs(anna) == 4 && CountChairs(ben) == 4);
        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        SitDown();
        // A player who arrives late must see the chairs and the players sitting on them.
        var carl = park.Join("carl");
        carl.Do(() => GameManager.Instance.SwitchScene(SceneType.StageScene, 0, null));
        park.RunUntil(() => IsInStageScene(carl));
        foreach (var player in (ParkPlayer[])[ben, carl])
            park.RunUntil(() => CountChairs(player) == 4 && player.See(anna) is { IsInChair: true });
        // Escape asks whether she wants to get up, and she declines. Following Ben asks again, and
        // only this yes takes her away from the chair.
        anna.Hand.Press(Key.Escape);
        anna.Press("否");
        anna.Do(() => GameManager.Instance.FollowPlayer(ben.Uid));
        anna.Press("是");
        park.RunUntil(() => Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position) < 3);
        // She sits down again so that the end of the contest finds an occupied chair and has to
        // release her.
        SitDown();

        anna.Press("结束");
        foreach (var player in (ParkPlayer[])[anna, ben, carl])
            park.RunUntil(() => CountChairs(player) == 0 && player.See(anna) is { IsInChair: false });
        Assert.False(anna.Self!.IsFrozen);

        // The contest must end when its host leaves.
        StartContest();
        park.RunUntil(() => CountChairs(carl) == 4);
        park.CloseClient(anna);
        // Only the two remaining clients are counted, because Anna's is closed. Nobody pressed the
        // button that ends the contest, so its end follows from her absence.
        park.RunUntil(() => CountChairs(ben) == 0 && CountChairs(carl) == 0);

        void SitDown()
        {
            // WalkInto picks the first matching collider and puts her inside it. She is frozen
            // while the question is open, which makes this the signal that it can be answered.
            anna.WalkInto("GuestChairCollider");
            park.RunUntil(() => anna.Self!.IsFrozen);
            anna.Press("是");
        }

        void StartContest() => StartSingingContest(park, anna);
    }

    [Fact]
    public void Chat_message_moves_across_the_stage_from_right_to_left()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinAndOpenStage(park);
        park.RunUntil(() => IsInStageScene(anna) && IsInStageScene(ben));
        ben.Do(() => GameService.Instance.SendCSSceneChat("真好听", DefProto.CSSceneChat.Types.Type.Normal));
        park.RunUntil(() => anna.World.FindFirst<BulletCommentItem>() is not null);
        var comment = anna.World.FindFirst<BulletCommentItem>()!;
        Assert.Equal("ben:真好听", comment.text.Value);
        // X grows to the right on the screen, so a smaller value half a second later means that
        // the message moved left.
        var place = comment.Transform.Position.X;
        park.Run(0.5);
        Assert.True(comment.Transform.Position.X < place);
    }

    [Fact]
    public void Player_is_no_longer_a_performer_when_a_boxing_glove_knocks_them_off_the_stage()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinAndOpenStage(park);
        park.RunUntil(() => IsInStageScene(anna) && IsInStageScene(ben));
        ben.Do(() => GameService.Instance.EnterStage());
        // Without this wait the last line could pass at once, because Ben would not be listed yet.
        park.RunUntil(() => anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 1.2f, 29)));
        // Ben stands 2.5 in front of Anna, at 26.5 against 29, on the side of the audience. A blow
        // from her therefore drives him towards the front edge.
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 1.2f, 26.5f)));
        park.Run(0.5);
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        park.RunUntil(() => !anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
    }

    [Fact]
    public void Only_one_player_gets_the_chair_when_two_sit_down_at_the_same_time()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinAndOpenStage(park);
        park.RunUntil(() => IsInStageScene(anna) && IsInStageScene(ben));
        StartSingingContest(park, anna);
        park.RunUntil(() => CountChairs(anna) == 4 && CountChairs(ben) == 4);
        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        // Both get the same offset from the first matching collider, so both are asked about the
        // same chair. Neither answers until both questions are open.
        foreach (var guest in new[] { anna, ben }) guest.WalkInto("GuestChairCollider", new Vector3(0, 0, -0.5f));
        park.RunUntil(() => anna.Self!.IsFrozen && ben.Self!.IsFrozen);
        anna.Press("是");
        ben.Press("是");
        park.Run(2);
        // The predicate must hold for exactly one of them: two sitting or none sitting both fail.
        // Each is asked through their own client.
        Assert.Single(new[] { anna, ben }, guest => guest.Self!.IsInChair);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 1, 3);
    }

    [Fact]
    public void Double_click_gives_a_singer_only_one_vote()
    {
        using var park = new TestPark();
        var (anna, ben) = JoinAndOpenStage(park);
        park.RunUntil(() => ben.Self is not null && ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene);
        ben.Do(() => GameService.Instance.EnterStage());
        park.RunUntil(() => anna.Self is not null && anna.Do(() => DataManager.Instance.IsPlayerOnStage(ben.Uid)));
        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIStageActivityVoteSb));
        park.Run(0.5);
        anna.Hand.PressTwice(((StageActivityVoteSbPanel)anna.Window!).OnClickVote);
        Assert.Equal(1, CountVotes());
        // A separate click must still count, so ignoring the double click may not block later
        // votes: 1 becomes 2.
        anna.Press("投一票");
        Assert.Equal(2, CountVotes());

        int CountVotes() => anna.Do(() => StageActivityManager.Instance.CurrentStageActivity.GetResults(ben.Uid).CurrentVote);
    }

    /// <summary>
    /// The character is checked first, so the scene is not asked for while the player has none.
    /// </summary>
    private static bool IsInStageScene(ParkPlayer player) =>
        player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene;

    private static int CountChairs(ParkPlayer player) => player.Do(() => player.World.FindAll<GuestChair>().Count());

    /// <summary>
    /// The host must already be contest host. The half second lets the window open, because the
    /// cast fails if another window or none is in front.
    /// </summary>
    private static void StartSingingContest(TestPark park, ParkPlayer host)
    {
        host.Do(() => UIManager.Instance.ClearPopUpWindows());
        host.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIActiviyPrefab));
        park.Run(0.5);
        host.Press(((ActivityUIPanel)host.Window!).OnClickSinger);
    }

    /// <summary>Makes a player walk to the edge of the stage, and waits until a question stops them.</summary>
    private static void WalkToStageEdge(TestPark park, ParkPlayer player, Vector3 start, float joystickY)
    {
        player.Do(() => UIManager.Instance.ClearPopUpWindows());
        player.Do(() => player.Self!.ForceSetPosition(start));
        park.Run(0.1);
        player.Do(() => player.Self!.moveVector = new System.Numerics.Vector2(0, joystickY));
        // The question freezes the player, so this ends when it is there. A joystick value of 1
        // leads towards larger Z, onto the stage, and -1 back to the audience.
        park.RunUntil(() => player.Self!.IsFrozen);
        player.Do(() => player.Self!.moveVector = default);
    }

    /// <summary>Lets two players join and go to the woods, where the first one opens the stage.</summary>
    private static (ParkPlayer Host, ParkPlayer Friend) JoinAndOpenStage(TestPark park)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in (ParkPlayer[])[anna, ben]) player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        // Only Anna's arrival is awaited, since she is the one who acts next. Tests that use Ben
        // must wait for his character and scene themselves.
        park.RunUntil(() => anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene);
        // Must come before ControlStage, which she calls in the role of contest host.
        park.MakeContestHost(anna);
        anna.Do(() => GameService.Instance.ControlStage(shouldOpen: true));
        return (anna, ben);
    }
}
