/*
 * Runs parkour races in a simulated park with its own server, and checks what the players see,
 * where they stand and what they own. A race begins either from a lobby through park.Play or from
 * the park through StartRaceFromPark, and a test must then wait until the race scene or the
 * running state is there. The game's singletons differ for each player, so they have to be read
 * inside that player's Do. Time passes only when a test advances it, usually with Run or RunUntil
 * on the park. RunToFinish joins both sides: it steers the sprinters, advances one frame, and
 * repeats until they have finished.
 */
using Client.Tests.Social;
using DefProto;
using GameState = Client.ParkourDataManager.ParkourGameState;

namespace Client.Tests.MiniGames;

public sealed class ParkourTests : IDisposable
{
    // With this random seed, players are faster than the opposing residents.
    private readonly TestPark park = new(residents: 3, seed: 5);

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so no park, player or server
    /// state carries over from one test to the next.
    /// </summary>
    public void Dispose() => park.Dispose();

    [Fact]
    public void Player_can_win_a_race_with_a_resident_and_race_again()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        // This returns as soon as the sprinter has finished. The result window comes later, hence
        // the separate wait.
        RunToFinish(new Sprinter(anna));
        park.RunUntil(() => anna.Window is UIParkourWin);
        anna.Press(((UIParkourWin)anna.Window!).OnClickEnsure);
        park.Run(1);
        // No gift is offered, because the player's teammate is a resident.
        Assert.Null(anna.Window);
        // The guide book also records races that were started from a lobby.
        Assert.Equal(
            ParkGuide.Types.FacilityRecordType.FrtPlayed,
            anna.Do(() => ParkDataManager.Instance.GetParkGuideFacilityState(Facility.Types.Type.Tparkour)));

        // The inner Do picks Anna's own main UI, and Press then receives the handler that belongs
        // to it.
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickParkourRestart);
        park.RunUntil(() => GetRaceData(anna).CurrentGameState == GameState.Running);
        park.RunUntil(() => anna.Window is null);
        // A Z near 3 is the start of a course, so this shows that the player was moved back from
        // the finish.
        Assert.InRange(anna.Self!.Transform.Position.Z, 2, 4);

        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickQuitGame);
        anna.AnswerQuestion("确定");
        Assert.False(park.WaitForLobby(anna) is null);
    }

    /// <summary>The test follows the path that residents take, to prove that they can finish the course.</summary>
    [Fact]
    public void Every_section_of_a_course_can_be_finished_alone()
    {
        var anna = park.Join("anna");
        // Handing the match message straight to the client fixes the course to these 18 section
        // ids, each used once, instead of a random selection. Anna runs without any teammate or
        // opponent.
        anna.Do(() => ParkourDataManager.Instance.OnMatchEnterPush(new SCMatchEnterPush
        {
            ZoneId = { 101, 102, 103, 104, 112, 105, 113, 107, 114, 109, 115, 110, 106, 116, 117, 118, 119, 111 },
            TeamChannel = { [0] = "" },
        }, isLogin: false));
        park.RunUntil(() => GetRaceScene(anna) is not null);
        park.Run(0.5);
        var sprinter = new Sprinter(anna);
        RunToFinish(sprinter);
        // The course itself must have registered the finish. The sprinter's own opinion that it
        // has arrived is not enough.
        Assert.Equal([anna.Uid], anna.Do(GetRaceScene(anna)!.chunkController.GetAllEnterFinishedPlayer));
        // Some falls are tolerated, but a section that stops the runner again and again pushes the
        // count above ten.
        Assert.InRange(sprinter.Falls, 0, 10);
    }

    [Fact]
    public void Opposing_residents_win_when_the_player_stands_still()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        park.RunUntil(() => GetRaceData(anna).CurrentGameState == GameState.Running);
        MakePlayerFall();
        park.Run(0.5);
        // The animation must be playing half a second after the fall and be over two seconds
        // later, when the player can move again.
        Assert.Contains(anna.Self!.Object.GetAllBelow<Animator>(), animator => animator.GetStateName() == "Die");
        park.Run(2);
        Assert.DoesNotContain(anna.Self.Object.GetAllBelow<Animator>(), animator => animator.GetStateName() == "Die");
        // The player's resident teammate gives them a blessing, but only after the third fall.
        Assert.False(anna.Do(() => anna.Self.HasGoddessBuff));
        // Two more falls make three in total. The pause of 2.5 seconds equals the time that the
        // first fall was given, so each fall is over before the next one begins.
        for (var i = 0; i < 2; i++)
        {
            MakePlayerFall();
            park.Run(2.5);
        }
        Assert.True(anna.Do(() => anna.Self.HasGoddessBuff));
        // The introduction stays open while the race ends, so that the check for null below shows
        // that the end of the race closes it.
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickParkourIntroduce);
        // Waits at most 300 seconds. If nobody has won by then, the loop simply ends and the check
        // of the message fails.
        for (var i = 0; i < 300 && GetRaceData(anna).CurrentGameState == GameState.Running; i++) park.Run(1);
        Assert.Equal("对方队伍率先到达终点", ReadMessage(anna));
        Assert.Null(anna.World.FindFirst<UIParkourIntroduce>());
        Assert.NotEqual(anna.Do(() => GetRaceData(anna).WinTeamId), anna.Do(() => GetRaceData(anna).SelfTeamID));

        // Reports the fall directly to the course, so the player needs no real obstacle. The first
        // chunk object found and the first section are good enough for that.
        void MakePlayerFall() =>
            anna.Do(
                () =>
                    GetRaceScene(anna)!.chunkController.OnPlayerDieByChunk(
                        anna.Self!, anna.World.FindAll<ChunkObject>()[0], GetRaceScene(anna)!.chunkController.Chunk1[0], ""));
    }

    [Fact]
    public void Resident_waits_for_their_teammate_on_solid_ground()
    {
        // With this random seed, the first obstacle has platforms that appear and disappear.
        using var park = new TestPark(residents: 3, seed: 0);
        // The local park hides the field of the same name, so Anna joins the server with seed 0
        // and not the one with seed 5.
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        park.RunUntil(() => GetRaceData(anna).CurrentGameState == GameState.Running);
        park.Run(45);
        // After 45 seconds a resident who did not wait would be far ahead. This range lies beyond
        // the start, but still near the beginning of the course.
        Assert.InRange(GetTeammatePosition().Z, 12, 30);
        // Forty samples cover four seconds. A single sample could succeed by chance while a
        // platform happens to be there, whereas a resident who stands on a vanishing platform
        // would drop out of the range in one of them.
        for (var i = 0; i < 40; i++)
        {
            park.Run(0.1);
            Assert.InRange(GetTeammatePosition().Y, -0.1f, 0.1f);
        }

        // The teammate is recognised by the side of the course: X is negative on Anna's track and
        // positive on the opponents'. Single throws unless exactly one other player is on Anna's
        // side.
        Vector3 GetTeammatePosition() =>
            anna.Do(() => GameManager.Instance.OtherPlayers.Values.Single(other => other.Transform.Position.X < -0.5f).Transform.Position);
    }

    [Fact]
    public void Opposing_residents_avoid_each_other_during_a_race()
    {
        // With this random seed, both opponents are equally fast.
        using var park = new TestPark(residents: 3, seed: 3);
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        var sprinter = new Sprinter(anna);
        var (frames, overlapping) = (0, 0);
        // Steers and advances by hand instead of calling RunToFinish, because the distance between
        // the rivals must be measured after each frame.
        while (sprinter.SteerUnlessFinished())
        {
            park.Run();
            var rivals = anna.Do(() => GameManager.Instance.OtherPlayers.Values
                .Select(other => other.Transform.Position).Where(place => place.X > 0.5f).ToArray());
            frames++;
            // The pattern matches only when exactly two rivals are visible. Other frames still
            // count towards the total, but never as overlapping.
            if (rivals is [var one, var other] && Vector3.Distance(one, other) < 0.3f) overlapping++;
        }
        // Rivals may touch briefly, in up to a twentieth of the frames. A race of 3600 frames
        // allows 180 of them.
        Assert.InRange(overlapping, 0, frames / 20);
    }

    [Fact]
    public void Friends_can_race_against_each_other_and_return_to_the_park()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Remembered before the race, because the player must be back near this place at the end
        // of the test.
        var home = anna.Self!.Transform.Position;
        StartRaceFromPark(anna, ben);
        // Anna created the group and is in the first team, so she gets track 1 and her opponent
        // gets track 2.
        Assert.Equal(
            (1, 2), (anna.Do(GetRaceScene(anna)!.chunkController.SelfTrackId), ben.Do(GetRaceScene(ben)!.chunkController.SelfTrackId)));
        Assert.InRange(anna.See(ben)!.Transform.Position.X, 3, 9);
        // An avatar that is loaded during the race must also have the team's colour.
        anna.Do(() => anna.Self!.SetAvatar(anna.Self.avatarID, forceReload: true));
        Assert.NotNull(anna.Do(() => anna.Self!.avatarFootObj!.GetBelow<Particles>()));

        // Start too early. A rope must hold the player back.
        anna.Do(() => anna.Self!.moveVector = new(0, 1));
        park.Run(3);
        // Three seconds of running have moved her forward from the start, but she must not have
        // passed the rope.
        Assert.InRange(anna.Self!.Transform.Position.Z, 6, 7.6f);
        // The movement vector is still set, so she runs on by herself as soon as the rope is gone.
        park.RunUntil(() => anna.Self.Transform.Position.Z > 8);
        RunToFinish(new Sprinter(anna));
        // The two clients learn the result separately, so both must have shown it before the test
        // continues.
        park.RunUntil(() => anna.Window is UIParkourWin && ReadMessage(ben) is not null);
        Assert.Equal("对方队伍率先到达终点", ReadMessage(ben));
        ben.AnswerQuestion("真可惜");

        anna.Press(((UIParkourWin)anna.Window!).OnClickEnsure);
        park.Run(1);
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!.mainUIPhotograph).OnClickCamera);
        park.RunUntil(() => anna.Window is UIParkourPhotograph);
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            // Anna still has the photo window open. It is cleared first, so that the question
            // about quitting is what gets answered next.
            player.Do(() => UIManager.Instance.ClearPopUpWindows());
            player.Press(player.Do(() => GameManager.Instance.mainUI!).OnClickQuitGame);
            player.AnswerQuestion("确定");
        }
        // The scene controller can be there before the avatars are. The position check below needs
        // Anna's avatar, so the wait includes both players.
        park.RunUntil(
            () =>
                anna.Do(() => SceneMan.Instance.GetCurrentSceneController() is SceneParkController)
                    && anna.Self is not null
                    && anna.See(ben) is not null);
        Assert.InRange(Vector3.Distance(home, anna.Self!.Transform.Position), 0, 1.5f);
        Assert.False(anna.Do(() => MatchGroupController.Instance.CurrentHasGroup));
    }

    [Fact]
    public void Runner_continues_from_their_checkpoint_after_reconnecting()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        StartRaceFromPark(anna, ben, areTeammates: true);
        // Each teammate is told their own colour and the colour to avoid: Anna is red and must not
        // touch blue, and Ben is the reverse.
        Assert.Contains("你是|红色|不要触碰蓝色", VisibleContent.Describe(anna.World));
        Assert.Contains("你是|蓝色|不要触碰红色", VisibleContent.Describe(ben.World));
        // Teammates start side by side, two units apart, and not inside each other.
        Assert.Equal(2, Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.2f);
        var checkpoint = FindLastCheckpoint(anna);
        // Puts Anna just above the ground behind the checkpoint's origin, so that she reaches it
        // without running the course. The second that follows lets the game register it.
        anna.Do(() => anna.Self!.ForceSetPosition(checkpoint.Transform.Position + new Vector3(0, 0.1f, 2)));
        park.Run(1);

        anna.Do(GameService.Clear);
        // Wait, because the connection is closed on another thread.
        park.RunUntil(() => ben.See(anna) is null);
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "anna的网络断了，等TA回来……"));
        // Joining under the same name creates a new client for the same player. From here on only
        // returnedAnna may be used, because the old client has lost its connection.
        var returnedAnna = park.Join("anna");
        park.RunUntil(() => ben.See(returnedAnna) is not null);
        Assert.InRange(returnedAnna.Self!.Transform.Position.Z, checkpoint.Transform.Position.Z, checkpoint.Transform.Position.Z + 4);
        // A position far below the ground counts as a fall. This checks that the new client also
        // knows the checkpoint, and not just the place where it was put on arrival.
        returnedAnna.Do(() => returnedAnna.Self.ForceSetPosition(new Vector3(0, -9, 50)));
        park.Run(2);
        // Players continue three units behind a checkpoint's origin. For a checkpoint at Z 100,
        // anything from 102.5 to 103.5 is accepted.
        Assert.Equal(checkpoint.Transform.Position.Z + 3, returnedAnna.Self.Transform.Position.Z, 0.5f);

        returnedAnna.Press(returnedAnna.Do(() => GameManager.Instance.mainUI!).OnClickQuitGame);
        returnedAnna.AnswerQuestion("确定");
        park.RunUntil(() => ReadMessage(ben) is not null);
        Assert.Equal("您的队友离开了比赛", ReadMessage(ben));
        ben.AnswerQuestion("确定");
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneController() is SceneParkController));
    }

    [Fact]
    public void Start_rope_falls_on_time_even_when_the_game_froze()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        park.Run(1);
        // Advances the clock without running any frames, which is what a frozen game looks like. A
        // rope that counted frames would now fall two seconds late.
        park.Clock.Advance(TimeSpan.FromSeconds(2));
        park.RunUntil(() => !anna.World.FindAll<StartChunk>()[0].StartCollider!.IsActive);
        // The result is the delay in milliseconds after the announced start. A negative value
        // would mean that the rope fell too early.
        Assert.InRange(anna.Do(TimeUtil.GetServerTimeStampToMilliseconds) - GetRaceData(anna).FennikBeginTimeStamp, 0, 100);
    }

    /// <summary>The server closes a course one minute after the last player has left it.</summary>
    [Fact]
    public void Resident_stays_in_their_new_game_when_their_old_course_closes()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Parkour, anna);
        // The resident must be picked before Anna leaves, because afterwards her scene is no
        // longer the race.
        var rival = park.Server.Find(anna.Uid)!.Scene!.Players.OfType<Server.Resident>().First();
        anna.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => rival.Scene?.Type != "parkour");
        park.Play(SubGameType.Gobang, anna);
        var next = park.Server.Find(anna.Uid)!.Scene!;
        // The move is made on the server itself. The resident has to leave the old scene before
        // entering the next one.
        park.Server.Invoke(() =>
        {
            park.Server.Get<Server.Scenes>().Leave(rival);
            park.Server.Get<Server.Scenes>().Enter(next, rival);
        });
        // Ninety seconds are longer than the minute after which the empty course closes, so the
        // closing happens while the resident is in the new game.
        park.Wait(90);
        Assert.Equal(next, rival.Scene);
    }

    [Fact]
    public void Player_can_teleport_to_their_teammates_checkpoint_and_win()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Must happen before the race, because the lucky bag points at the end are for couples.
        Partners.MakeCouple(park, anna, ben);
        StartRaceFromPark(anna, ben, areTeammates: true);
        // The ropes on all tracks must be down before anybody is steered.
        park.RunUntil(() => anna.Do(() => anna.World.FindAll<StartChunk>().All(chunk => !chunk.StartCollider!.IsActive)));
        var (first, second) = (new Sprinter(ben), new Sprinter(anna));
        // Steers each player once. Nobody can have finished yet, so the second operand is
        // evaluated too. The movement is then cleared, so that neither player runs away during the
        // wait below.
        _ = first.SteerUnlessFinished() && second.SteerUnlessFinished();
        anna.Do(() => anna.Self!.moveVector = default);
        ben.Do(() => ben.Self!.moveVector = default);
        var checkpoint = FindLastCheckpoint(ben).Transform.Position;
        // Only Ben visits the checkpoint. The wait grows with its distance: at Z 240 it lasts 30
        // seconds, as if he had run there at eight units per second.
        ben.Do(() => ben.Self!.ForceSetPosition(checkpoint + new Vector3(0, 0.1f, 2)));
        // Wait, because the server ignores a player who reaches the checkpoint impossibly fast.
        park.Run(checkpoint.Z / 8);

        // Anna goes first and has never been at the checkpoint, so she can arrive there only
        // through her teammate's progress. Ben uses the button as well, although he is already
        // close.
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            player.Press(player.Do(() => GameManager.Instance.mainUI!).OnClickTransmission);
            player.AnswerQuestion("传送");
            Assert.Equal(checkpoint.Z + 3, player.Self!.Transform.Position.Z, 0.5f);
        }
        Assert.Equal(2, Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.2f);
        RunToFinish(first, second);
        park.RunUntil(() => anna.Window is UIParkourWin);
        // The couple must receive the points that the result window shows.
        park.RunUntil(() => Partners.GetLuckyBagPoints(anna) == 10 && Partners.GetLuckyBagPoints(ben) == 10);
    }

    [Fact]
    public void Next_race_starts_only_when_the_teammate_agrees()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Parkour, anna, ben);
        // The rest of the test depends on this: two players who join the same lobby are put in one
        // team.
        Assert.Equal(anna.Do(() => GetRaceData(anna).SelfTeamID), ben.Do(() => GetRaceData(ben).SelfTeamID));
        RunToFinish(new Sprinter(anna), new Sprinter(ben));
        park.RunUntil(() => anna.Window is UIParkourWin && ben.Window is UIParkourWin);
        // Allow time for a wrong message that tells the winners to wait for other players.
        park.Run(1);
        Assert.DoesNotContain(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.StartsWith('等'));
        // Anna's and Ben's gift windows are both open after this loop. Ben's stays open until he
        // sends his gift further down.
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            player.Press(((UIParkourWin)player.Window!).OnClickEnsure);
            park.RunUntil(() => player.Window is UIParkourEndGift);
        }
        var gifts = ((UIParkourEndGift)anna.Window!).m_GiftItemArray;
        anna.Press(gifts[1].m_Toggle);
        // There are exactly two gifts, and choosing the second must leave the first one
        // unselected.
        Assert.Equal([false, true], gifts.Select(gift => gift.ToggleIsOn()));
        // Let Anna ask for another race while her teammate is still choosing a gift.
        anna.Press("close");
        park.Run(0.5);
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickParkourRestart);
        park.Run(0.5);
        // The request must not interrupt Ben's choice. It is shown only after he has sent the
        // gift.
        Assert.Null(ReadMessage(ben));
        ben.Press(((UIParkourEndGift)ben.Window!).OnClickSend);
        park.Run(0.5);
        // A player starts with 500 gold, and the selected gift costs 5.
        Assert.Equal(500 - 5, ben.Do(() => (int)DataManager.Instance.goldCoin));
        Assert.Contains("提议再来一次默契对决", ReadMessage(ben));
        // When the residents agree to another race, no second question may appear.
        park.Run(3);
        Assert.Single(ben.World.FindAll<UIMsgSecondaryConfirm>());
        ben.AnswerQuestion("算了");
        // Ben's refusal must also close the box in which Anna waits for his answer.
        park.RunUntil(() => anna.World.FindFirst<WaitingBoxCommon>() is null);
        // Ask for another race, and then withdraw the request.
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!).OnClickParkourRestart);
        park.RunUntil(() => ReadMessage(ben) is not null);
        // Closing the waiting box withdraws the request, so the question must vanish from Ben's
        // screen without an answer.
        anna.Press("close");
        park.RunUntil(() => ReadMessage(ben) is null);

        // The photo window must close when the next race starts.
        anna.Press(anna.Do(() => GameManager.Instance.mainUI!.mainUIPhotograph).OnClickCamera);
        park.RunUntil(() => anna.Window is UIParkourPhotograph);
        // The roles are swapped: Ben asks, and Anna gets the question while her photo window is
        // open. ReadMessage finds the question by its type, whatever the current window is.
        ben.Press(ben.Do(() => GameManager.Instance.mainUI!).OnClickParkourRestart);
        park.RunUntil(() => ReadMessage(anna) is not null);
        anna.AnswerQuestion("再来一次");
        park.RunUntil(
            () => GetRaceData(anna).CurrentGameState == GameState.Running && GetRaceData(ben).CurrentGameState == GameState.Running);
        park.RunUntil(() => anna.Window is null && ben.Window is null);
        // The new course must also know the teammate's name, which appears on the photo.
        Assert.Equal(("ben", true), (GetRaceScene(anna)!.chunkController.cpName, GetRaceScene(anna)!.chunkController.hasEnterScene));
    }

    [Fact]
    public void Button_for_another_race_disappears_when_the_teammate_leaves()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Parkour, anna, ben);
        RunToFinish(new Sprinter(anna), new Sprinter(ben));
        park.RunUntil(() => ben.Window is UIParkourWin);
        // The button is kept in a variable, so that the same object can be checked before and
        // after the teammate leaves.
        var restartButton = ben.Do(() => GameManager.Instance.mainUI!.m_ParkourRestartObj);
        // Without this check, a button that was never shown would pass the test.
        Assert.True(restartButton.IsActive);
        anna.Do(App.ForceQuitSubGame);
        park.RunUntil(() => ben.See(anna) is null);
        park.Run(0.2);
        Assert.False(restartButton.IsActive);
    }

    [Fact]
    public void Players_who_quit_at_the_same_time_are_not_told_about_each_other()
    {
        // Fixed delays without jitter make the order certain: Anna's departure reaches the server
        // before Ben's, so news of it could still arrive at Ben after he has quit himself.
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0), park.Join("ben", delay: 0.4, jitter: 0));
        park.Play(SubGameType.Parkour, anna, ben);
        foreach (var player in (ParkPlayer[])[anna, ben]) player.Do(App.ForceQuitSubGame);
        park.WaitForLobby(ben);
        // Leaves time for a late message to arrive before its absence is checked.
        park.Run(3);
        Assert.Null(ReadMessage(ben));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Gift_offer_disappears_when_the_teammate_leaves(bool isOfferOpen)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Parkour, anna, ben);
        RunToFinish(new Sprinter(anna), new Sprinter(ben));
        park.RunUntil(() => ben.Window is UIParkourWin);
        var result = (UIParkourWin)ben.Window!;
        // With true, the offer is open when the teammate leaves and must close. With false, only
        // the result window is open, and confirming it after the departure must not bring up an
        // offer.
        if (isOfferOpen)
        {
            ben.Press(result.OnClickEnsure);
            park.RunUntil(() => ben.Window is UIParkourEndGift);
        }
        anna.Do(App.ForceQuitSubGame);
        park.RunUntil(() => ben.See(anna) is null);
        if (!isOfferOpen) ben.Press(result.OnClickEnsure);
        park.Run(1);
        Assert.Null(ben.World.FindFirst<UIParkourEndGift>());
    }

    /// <summary>It takes two players to open a wall, so a player who falls later must not have to pass it again.</summary>
    [Fact]
    public void Every_wall_on_a_course_is_followed_by_a_checkpoint()
    {
        var courses = Enumerable.Range(0, 100).Select(seed => Server.Course.CreateRandom(new Random(seed)).Parts.ToList());
        // If the wall is at index 4, the part at index 5 must be a checkpoint. A wall at the very
        // end would fail as well, because the index would be out of range.
        foreach (var parts in courses.Where(parts => parts.Contains(Server.CoursePart.Wall)))
            Assert.Contains(parts[parts.IndexOf(Server.CoursePart.Wall) + 1], Server.CoursePart.Checkpoints);
    }

    /// <summary>One player steps on a switch just after the other player has left theirs.</summary>
    [Fact]
    public void Wall_opens_for_both_teammates_even_on_a_slow_connection()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.3));
        StartRaceFromPark(anna, ben, areTeammates: true);
        // ToArray makes the lazy Select run now, so both clients have their wall before anybody
        // steps on a switch. The first element is Anna's wall.
        var walls = new[] { anna, ben }.Select(AddWall).ToArray();
        StepOn(anna, "PKO_OBJ_red");
        park.Run(0.5);
        anna.Do(() => anna.Self!.ForceSetPosition(walls[0].Transform.Position + new Vector3(0, 0.1f, 1)));
        park.Run(0.1);
        StepOn(ben, "PKO_OBJ_blue");
        park.Run(1.5);
        // The wall must be open in both games, not only for the player who pressed the second
        // switch.
        Assert.All(walls, wall => Assert.False(wall.m_WallObj!.IsActive));

        // Add a wall to the course, because not every course has one.
        static L1Chunk1 AddWall(ParkPlayer player) => player.Do(() =>
        {
            var part = ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Environment/Parkour/Prefabs/Chunk/DoubleSwitch")!;
            // X 60 lies beside the real tracks, and id 99 tells the added part from the course's
            // own. Both clients must use the same id and place, because they take part in the same
            // race.
            part.Transform.Position = new Vector3(60, 0, 0);
            var chunk = part.Get<L1Chunk1>()!;
            chunk.UpdateChunkId(99, 1);
            return chunk;
        });

        // Single throws unless the added wall has exactly one switch with this name, so a renamed
        // object fails here and not in a later check.
        static void StepOn(ParkPlayer player, string name) => player.Do(
            () => player.Self!.ForceSetPosition(
                player.World.FindAll<ChunkDoubleSwitch>()
                    .Single(one => one.chunk.ChunkId == 99 && one.Object.Name == name).Transform.Position
                    + new Vector3(0, 0.1f, 0)));
    }

    [Fact]
    public void Stepping_stone_stays_while_a_teammate_still_has_to_cross_it()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.2));
        StartRaceFromPark(anna, ben, areTeammates: true);
        var floors = new[] { anna, ben }.Select(AddStones).ToArray();
        // Put both players side by side on the first stone.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(58.5f, 0.1f, 6)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(59.5f, 0.1f, 6)));
        park.Run(1);
        Assert.All(floors, floor => Assert.True(floor.Enabled));
        // Only Anna moves on. Ben stays on the stone, which must therefore remain solid in both
        // games for the next six seconds, also in the game of the player who has already crossed
        // it.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(60, 0.1f, 21)));
        park.Run(6);
        Assert.All(floors, floor => Assert.True(floor.Enabled));

        // Returns the collider that carries the players. Whether it is enabled tells if the stone
        // can still be stood on.
        static Collider AddStones(ParkPlayer player) => player.Do(() =>
        {
            var part = ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Environment/Parkour/Prefabs/Chunk/Stones")!;
            part.Transform.Position = new Vector3(60, 0, 0);
            part.Get<LChunkBase>()!.UpdateChunkId(99, 1);
            return player.World.FindAll<ChunkDevices_Or_ChgM_EnC>()
                .Single(stone => stone.chunk.ChunkId == 99 && stone.Id == 3).m_Collider[0];
        });
    }

    [Fact]
    public void Blessed_player_continues_from_the_statue_after_a_fall()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        StartRaceFromPark(anna, ben, areTeammates: true);
        // Takes a statue on Ben's own track. Anna is his teammate and shares that track, so the
        // same position works for her.
        var statue = ben.Do(
            () =>
                ben.World.FindAll<RebornController>().First(
                    reborn => reborn.needPay && reborn.chunkObject.chunk.TrackId == GetRaceScene(ben)!.chunkController.SelfTrackId()));
        var position = statue.Transform.Position;
        // Before the blessing, a visit to the statue has no effect, and the fall sends Anna back
        // to the start at Z 3.
        Assert.Equal(3, MakePlayerFallAt(anna, position).Z, 0.5f);

        // Ben is placed next to the statue before the click on it is passed to the game.
        ben.Do(() => ben.Self!.ForceSetPosition(position + new Vector3(1.5f, 0.1f, 0)));
        ben.Do(() => GameManager.Instance.HandleClick(Global.TAG_PKORebornGift, statue.Object));
        park.RunUntil(() => ben.Window is UIParkourBlessing);
        ben.Press(((UIParkourBlessing)ben.Window!).OnClickOk);
        park.RunUntil(() => anna.Do(() => anna.Self!.HasGoddessBuff));
        // The blessing costs Ben 30 of his 500 gold. The payment is awaited separately, because it
        // can show up later than the effect on Anna.
        park.RunUntil(() => ben.Do(() => DataManager.Instance.goldCoin) == 500 - 30);
        // The same visit and fall as before now end at the statue, so the blessing alone makes the
        // difference.
        Assert.Equal(position.Z, MakePlayerFallAt(anna, position).Z, 1f);

        var bells = new[] { anna, ben }.Select(player => player.Do(() => player.World.FindAll<ChunkProp_Bell>().Single())).ToArray();
        // Only Anna rings the bell, yet it must ring in Ben's game too.
        anna.Do(bells[0].OnClick);
        park.Run(0.3);
        Assert.All(bells, bell => Assert.Equal("Ring", bell.animator.GetStateName()));
    }

    /// <summary>Returns the last checkpoint on the player's track that works without a blessing.</summary>
    private static RebornChunk FindLastCheckpoint(ParkPlayer player) => player.Do(() => player.World.FindAll<RebornChunk>()
        .Where(chunk => chunk.Object.Name == "Checkpoint" && chunk.TrackId == GetRaceScene(player)!.chunkController.SelfTrackId())
        .MaxBy(chunk => chunk.Transform.Position.Z)!);

    /// <summary>Makes a player stand at a position for a moment, and then fall off the course. Returns where they continue.</summary>
    private Vector3 MakePlayerFallAt(ParkPlayer player, Vector3 position)
    {
        player.Do(() => player.Self!.ForceSetPosition(position + new Vector3(1.5f, 0.1f, -0.5f)));
        park.Run(0.5);
        // Moves the player sideways and down but keeps Z at the given position. The caller can
        // therefore tell a restart at the start of the course from one near this position.
        player.Do(() => player.Self!.ForceSetPosition(position + new Vector3(30, -9, 0)));
        park.Run(1);
        return player.Self!.Transform.Position;
    }

    /// <summary>
    /// Gives null until the player's avatar exists, even if the scene is already there. Waiting for
    /// a result other than null therefore also covers the avatar.
    /// </summary>
    private static SceneParkourController? GetRaceScene(ParkPlayer player) =>
        player.Do(
            () => GameManager.Instance.selfPlayer is null ? null : SceneMan.Instance.GetCurrentSceneController<SceneParkourController>());

    /// <summary>Returns the text of the question or message that the player sees, or null if there is none.</summary>
    private static string? ReadMessage(ParkPlayer player) =>
        player.Do(() => player.World.FindAll<UIMsgSecondaryConfirm>().FirstOrDefault()?.m_InfoTxt!.Value);

    /// <summary>Makes two players start a race from the park, together with two residents.</summary>
    /// <param name="areTeammates">Whether the two players are in the same team.</param>
    private void StartRaceFromPark(ParkPlayer anna, ParkPlayer ben, bool areTeammates = false)
    {
        anna.Do(() => SceneParkController.CreateParkourGroup(Game.Types.Type.ParkourLocal));
        park.RunUntil(() => anna.Window is UIMatchModel);
        var teams = anna.Do(() => MatchGroupController.Instance.GroupTeams);
        // Everybody else whom Anna sees in the park is a resident. Two of them are needed to fill
        // the four places.
        var residents = anna.Do(() => GameManager.Instance.OtherPlayers.Keys.Where(uid => uid != ben.Uid).ToArray());
        // Anna is in the first team. As a teammate, Ben joins her there and both residents form
        // the second team. As an opponent, he joins the second team with residents[1], and
        // residents[0] becomes Anna's partner.
        anna.Do(() => GameService.Instance.CommonTeamInvite(teams[areTeammates ? 0 : 1], ben.Uid));
        park.RunUntil(() => ben.Window is CommonTeamInviteeController);
        ben.Press(ben.World.FindAll<CommonTeamInviteeItemController>()[0].OnClickJoin);
        anna.Do(() => GameService.Instance.CommonTeamInvite(teams[areTeammates ? 1 : 0], residents[0]));
        anna.Do(() => GameService.Instance.CommonTeamInvite(teams[1], residents[1]));
        // Invitations are answered with a delay, so the game may be started only when both teams
        // have two members.
        park.RunUntil(() => anna.Do(() => teams.TrueForAll(team => CommonTeamController.Instance.GetTeamByTeamID(team)!.Count == 2)));
        anna.Press(((UIMatchModel)anna.Window!).OnClickStartGame);
        // Waits for both clients, because each loads the course on its own. Callers can then use
        // either player's avatar and see the other one.
        park.RunUntil(() => GetRaceScene(anna) is not null && GetRaceScene(ben) is not null && anna.See(ben) is not null
            && ben.See(anna) is not null);
    }

    private static ParkourDataManager GetRaceData(ParkPlayer player) => player.Do(() => ParkourDataManager.Instance);

    private void RunToFinish(params Sprinter[] sprinters)
    {
        // Any course can be finished within three minutes, even with some falls.
        for (var i = 0; i < 180 * 60; i++)
        {
            var isRunning = false;
            // The operator |= does not short-circuit, so each sprinter is steered in each frame,
            // even when an earlier one is still running. With || the second player would stand
            // still.
            foreach (var sprinter in sprinters) isRunning |= sprinter.SteerUnlessFinished();
            if (!isRunning) return;
            park.Run();
        }
        // Reached only when the frames run out. The message shows where each sprinter is, which
        // points to the obstacle that stopped them.
        Assert.Fail(string.Join("\n", sprinters.Select(sprinter => sprinter.PositionDescription)));
    }
}
