/*
 * Plays the matching puzzle from the invitation to the return to the park, with two players or
 * with a resident as partner. JoinPark and InviteToPuzzleAndAccept lead to the level question,
 * whose answer starts the puzzle; StartPuzzle and StartPuzzleWithResident bundle these steps.
 * Tests then repeat one cycle: pick up an item, throw it into the shared row, and let time pass
 * until it has landed. Three identical items vanish from the row, and a row of seven loses the
 * level. Puzzle state comes from GetPuzzleInfo, which is null outside the puzzle scene, so waiting
 * for it also waits for the scene change.
 */
using Client.Tests.Social;
using DefProto;
using EState = DefProto.EliminateDef.Types.EState;

namespace Client.Tests.Park;

public sealed class PuzzleTests
{
    private const int Puzzle = 11001;

    [Fact]
    public void Players_complete_a_level_together_and_continue_with_the_next()
    {
        using var park = new TestPark();
        var (anna, ben) = (JoinPark(park, "anna"), JoinPark(park, "ben"));
        // Remembered so that the end of the test can check that anna comes back to the place she
        // left.
        var home = anna.Self!.Transform.Position;
        // The two must be a couple before the puzzle starts, because the points checked below are
        // earned by couples.
        Partners.MakeCouple(park, anna, ben);
        InviteToPuzzleAndAccept(park, anna, ben);
        var waiting = Assert.IsType<WaitingSelectLevel>(ben.Window);
        Assert.Contains("LV1", waiting.m_TitileTxt.Value, StringComparison.Ordinal);
        anna.AnswerQuestion("从头开始");
        // Puzzle data alone is not enough: each player must also see the other, since the distance
        // between them is measured next.
        park.RunUntil(() => GetPuzzleInfo(anna) is not null && GetPuzzleInfo(ben) is not null && anna.See(ben) is not null
            && ben.See(anna) is not null);
        park.Run(3);
        Assert.Contains(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.Contains("凑齐三件相同", StringComparison.Ordinal));
        CloseWindows(anna, ben);
        Assert.Equal(24, FindItems(anna).Count);
        // The players start on opposite sides, 16 units apart with a tolerance of 2.
        Assert.Equal(16, Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 2f);
        Assert.All(FindItems(anna), item => Assert.InRange(item.Transform.Position.Y, -0.3f, 2));

        // Couples earn points for their lucky bag only when they complete a level.
        Assert.Equal(0, Partners.GetLuckyBagPoints(ben));

        // Recording has to begin before the last throw, because the sounds and poses of the result
        // would otherwise be missed.
        var (heard, poses) = (anna.RecordSounds(), RecordAnimations(park, anna));
        // Choose items that match those in the row, because groups of three disappear and make room.
        for (var i = 0; i < 24; i++)
        {
            var player = i % 2 == 0 ? anna : ben;
            // Counts how many items of each kind lie in the row. If it holds two of kind A and one
            // of kind B, MaxBy below prefers an A, whose arrival completes a group and frees three
            // places.
            var row = GetPuzzleInfo(player)!.CheckList.CountBy(goods => goods.Id).ToDictionary();
            // Only items that still have a Body can be picked up; those already thrown into the
            // row are left out.
            var left = FindItems(player).Where(item => item.Get<Body>() is not null).ToList();
            var next = left.MaxBy(item => row.GetValueOrDefault(item.GoodsData.Id))!;
            PickUp(park, player, next);
            Assert.Equal(next.GoodsData.Uid, GetCarriedItemUid(player));
            player.Do(() => player.World.FindFirst<GameInputs>()!.ThrowInput(true));
            // Gives the thrown item time to land and the server time to update the row, which the
            // next pass reads to choose its item.
            park.Run(2.4);
            Assert.False(player.Do(() => EliminateDataManager.Instance.IsPickUpItem()));
        }
        // Success alone would not do: the row must be empty as well, which shows that the last
        // group of three has disappeared too.
        park.RunUntil(() => (GetPuzzleInfo(ben)!.State, GetPuzzleInfo(ben)!.CheckList.Count) == (EState.Ssuccess, 0));
        Assert.Equal(3, Partners.GetLuckyBagPoints(ben));
        park.RunUntil(() => FindItems(ben).Count == 0);
        park.Run(4.5);
        // The pairs check both directions, so the test also fails if the sound or pose of a defeat
        // turns up after a victory.
        Assert.Equal((true, false), (heard.Contains("Win"), heard.Contains("Lost")));
        Assert.Equal((true, false), (poses.Contains("Win"), poses.Contains("Lose")));
        Assert.Equal("是否继续挑战难度LV2", Assert.IsType<UIEliminateWin>(anna.Window).m_InfoTxt.Value);
        Assert.False(Assert.IsType<UIEliminateWin>(ben.Window).m_BtnObj.IsActive);
        // Only the inviter chooses how to continue, so the other player may close the result window.
        ben.Hand.Press(Key.Escape);
        park.Run(0.5);
        Assert.Null(ben.Window);

        // The left button accepts the next level. Level 2 has 30 items instead of 24, and ben is
        // taken along although he has closed his result window.
        anna.Press(((UIEliminateWin)anna.Window!).LeftBtnOnClick);
        park.Run(2);
        Assert.Null(ben.Window);
        Assert.Equal((2, 30), (GetPuzzleInfo(ben)!.Level, FindItems(ben).Count));
        // Ben has to confirm that he wants to leave, and anna has to acknowledge that he did. Only
        // then are both expected back in the park.
        ben.Press(ben.Do(() => MainUI.Instance!).OnClickEliminateLeave);
        ben.AnswerQuestion("离开");
        anna.AnswerQuestion("确定");
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            park.RunUntil(() => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
            // Level 2 was started but not finished, and it must be the level stored for both
            // players.
            Assert.Equal(2, player.Self!.playerData.eliminateLevel);
        }
        // The height is replaced by that of home, so only the position on the ground is compared.
        Assert.Equal(home, anna.Self!.Transform.Position with { Y = home.Y });
    }

    [Fact]
    public void Level_is_lost_when_the_row_is_full_and_can_be_restarted()
    {
        using var park = new TestPark();
        // Neither player has finished a level yet, so continuing also starts level 1, as the check
        // after the restart shows.
        var (anna, ben) = StartPuzzle(park, "继续挑战");
        var (heard, poses) = (anna.RecordSounds(), RecordAnimations(park, anna));
        // MinBy picks the kind with the fewest copies in the row, which puts off groups of three
        // and lets the row fill up. The loop ends when the state changes, at seven items.
        while (GetPuzzleInfo(anna)!.State == EState.Srunning)
        {
            var row = GetPuzzleInfo(anna)!.CheckList.CountBy(goods => goods.Id).ToDictionary();
            PickUp(
                park, anna,
                FindItems(anna).Where(item => item.Get<Body>() is not null).MinBy(item => row.GetValueOrDefault(item.GoodsData.Id))!);
            anna.Do(() => anna.World.FindFirst<GameInputs>()!.ThrowInput(true));
            park.Run(2.4);
            Assert.InRange(GetPuzzleInfo(anna)!.CheckList.Count, 1, 7);
        }
        Assert.Equal((EState.Sfailed, 7), (GetPuzzleInfo(ben)!.State, GetPuzzleInfo(ben)!.CheckList.Count));
        park.Run(3.5);
        Assert.Equal((false, true), (heard.Contains("Win"), heard.Contains("Lost")));
        Assert.Equal((false, true), (poses.Contains("Win"), poses.Contains("Lose")));
        // Restarting must bring back the same level with all 24 items for ben too, not only for
        // anna, who pressed the button.
        anna.Do(Assert.IsType<UIEliminateLost>(anna.Window).LeftBtnOnClick);
        park.Run(2);
        Assert.Equal((1, EState.Srunning, 24), (GetPuzzleInfo(ben)!.Level, GetPuzzleInfo(ben)!.State, FindItems(ben).Count));
    }

    [Fact]
    public void Thrown_item_lands_in_a_full_row_when_three_identical_items_disappear()
    {
        using var park = new TestPark();
        var (anna, ben) = StartPuzzle(park, "从头开始");
        var kinds = FindItems(anna).GroupBy(item => item.GoodsData.Id).ToList();
        // Puts two items of each of three kinds into the row, so it holds six and one more place
        // is left.
        foreach (var item in kinds.Take(3).SelectMany(kind => kind.Take(2)))
        {
            PickUp(park, anna, item);
            anna.Hand.Press(Key.F);
            park.Run(1.8);
        }
        // Anna carries the third item of the first kind, and ben one of a fourth kind. Her throw
        // makes seven and completes a group; his follows 0.8 seconds later, while the row is
        // changing.
        PickUp(park, anna, kinds[0].ElementAt(2));
        var last = kinds[3].First().GoodsData.Uid;
        // The same item exists as a separate object in each player's world, so it is matched by
        // Uid.
        PickUp(park, ben, FindItems(ben).Single(item => item.GoodsData.Uid == last));
        anna.Hand.Press(Key.F);
        park.Run(0.8);
        ben.Hand.Press(Key.F);
        park.Run(0.8);
        var thrown = FindItems(anna).Single(item => item.GoodsData.Uid == last);
        // Follows the item through 90 steps. A move of more than one unit in a single step would
        // be a visible jump to another place in the row.
        for (var i = 0; i < 90; i++)
        {
            var before = thrown.Transform.Position;
            park.Run();
            Assert.InRange(Vector3.Distance(before, thrown.Transform.Position), 0, 1);
        }
        Assert.True(thrown.IsInMiddle);
    }

    [Fact]
    public void Player_throws_an_item_without_delay_on_a_slow_connection()
    {
        using var park = new TestPark();
        var (anna, _) = StartPuzzle(park, "从头开始", delay: 0.2);
        PickUp(park, anna, FindItems(anna)[0]);
        // The item must be confirmed as carried before the throw, so that only the delay of the
        // throw itself is tested.
        park.RunUntil(() => GetCarriedItemUid(anna) != 0);
        park.Run(1);
        anna.Hand.Press(Key.F);
        park.Run(0.5);
        // The hands must be empty half a second after the key press, although each message of this
        // player is delayed by 0.2 seconds.
        Assert.Empty(anna.Self!.TwoHandThrowPointObj!.Children);
    }

    [Fact]
    public void Player_picks_up_a_clicked_item_that_lies_behind_others()
    {
        using var park = new TestPark();
        var (anna, _) = StartPuzzle(park, "从头开始");
        for (var i = 0; i < 4; i++)
        {
            // Each player has items of their own, so the farthest one is chosen only among those
            // that the puzzle info lists for anna.
            var own = GetPuzzleInfo(anna)!.Mates[anna.Uid].Goods.Select(goods => goods.Uid).ToHashSet();
            var pile = FindItems(anna).FindAll(item => own.Contains(item.GoodsData.Uid));
            var hindmost = pile.MaxBy(item => Vector3.Distance(item.Transform.Position, anna.Self!.Transform.Position))!;
            anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_PuzzleThing, hindmost.Object.GetBelow<Collider>()!.Object));
            // The first item gets 5 seconds and later ones 2.5, which must be enough for anna to
            // reach the clicked item and pick it up by herself.
            park.Run(i == 0 ? 5 : 2.5);
            Assert.Equal(hindmost.GoodsData.Uid, GetCarriedItemUid(anna));
            anna.Hand.Press(Key.F);
            park.Run(2);
        }
    }

    [Fact]
    public void Resident_helps_with_the_puzzle_and_returns_to_the_park()
    {
        using var park = new TestPark(residents: 2);
        var (anna, mate) = StartPuzzleWithResident(park);
        // Anna does nothing for a minute. The resident must have cut their own pile to nine items
        // or fewer, but must not have ended the level without her.
        park.Wait(60);
        Assert.InRange(GetPuzzleInfo(anna)!.Mates[mate].Goods.Count, 0, 9);
        Assert.Equal(EState.Srunning, GetPuzzleInfo(anna)!.State);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickEliminateLeave);
        anna.AnswerQuestion("离开");
        // The puzzle is over for the resident only when anna's client sees them among the other
        // players of the park again.
        park.RunUntil(() => anna.Self is not null && anna.Do(() => GameManager.Instance.OtherPlayers.ContainsKey(mate)));
    }

    [Fact]
    public void Resident_finishes_their_half_of_the_puzzle_soon_after_the_player()
    {
        using var park = new TestPark(residents: 2);
        var (anna, mate) = StartPuzzleWithResident(park);
        park.Run(3);
        CloseWindows(anna);
        // The pattern reads anna's remaining items anew on each pass and ends the loop once none
        // are left. Only her own items are thrown, so the resident has to deal with the rest.
        while (GetPuzzleInfo(anna)!.Mates[anna.Uid].Goods.Select(goods => goods.Uid).ToHashSet() is { Count: > 0 } own)
        {
            var row = GetPuzzleInfo(anna)!.CheckList.CountBy(goods => goods.Id).ToDictionary();
            PickUp(
                park, anna,
                FindItems(anna).Where(item => own.Contains(item.GoodsData.Uid)).MaxBy(item => row.GetValueOrDefault(item.GoodsData.Id))!);
            anna.Do(() => anna.World.FindFirst<GameInputs>()!.ThrowInput(true));
            park.Run(4);
        }
        // The resident gets 75 seconds for what is left of their pile, and the level must then be
        // won.
        park.Wait(75);
        Assert.Equal(EState.Ssuccess, GetPuzzleInfo(anna)!.State);
    }

    [Fact]
    public void Resident_keeps_carrying_their_item_when_given_a_new_avatar()
    {
        const int AvatarId = 300005;
        using var park = new TestPark(residents: 2);
        var (anna, uid) = StartPuzzleWithResident(park);
        var mate = anna.Do(() => GameManager.Instance.GetPlayer(uid)!);
        // The avatar has to change while something is in the resident's hands, so the test first
        // waits for an item to be there.
        park.RunUntil(() => mate.TwoHandThrowPointObj!.Children.Count > 0);
        var carried = mate.TwoHandThrowPointObj!.Children[0];
        // Anna buys the avatar, but the uid passed along is the resident's, so the resident is the
        // one who changes.
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(AvatarId, 1, uid, DefProto.Type.Erole, null, null));
        park.RunUntil(() => mate.avatarID == AvatarId);
        // The very same object must still be the only child of the throw point, which belongs to
        // the player's current hands after the change.
        Assert.Equal([carried], mate.TwoHandThrowPointObj!.Children);
    }

    [Fact]
    public void Either_player_can_cancel_the_puzzle_before_it_starts()
    {
        using var park = new TestPark();
        var (anna, ben) = (JoinPark(park, "anna"), JoinPark(park, "ben"));
        InviteToPuzzleAndAccept(park, anna, ben);
        // The invitee cancels first, and the question must then disappear for anna as well. The
        // second round shows that a cancelled puzzle does not block a new invitation, and this
        // time the inviter cancels.
        ben.Press("close", Assert.IsType<WaitingSelectLevel>(ben.Window));
        park.Run(1);
        Assert.Null(ben.Window);
        Assert.Empty(anna.World.FindAll<UIMsgSecondaryConfirm>());
        InviteToPuzzleAndAccept(park, anna, ben);
        anna.Press(anna.World.FindFirst<UIMsgSecondaryConfirm>()!.OnClickClose);
        park.Run(1);
        Assert.Null(ben.Window);
        Assert.Equal(SceneType.ParkScene, ben.Do(() => SceneMan.Instance.GetCurrentSceneType()));
    }

    [Fact]
    public void Player_is_told_when_their_teammate_loses_the_connection()
    {
        using var park = new TestPark();
        var (anna, ben) = (JoinPark(park, "anna"), JoinPark(park, "ben"));
        InviteToPuzzleAndAccept(park, anna, ben);
        anna.AnswerQuestion("从头开始");
        park.RunUntil(() => GetPuzzleInfo(anna) is not null && GetPuzzleInfo(ben) is not null);
        // The connection is cut for 25 seconds and only 12 pass before the check begins, so the
        // message has to appear while ben is still away.
        ben.Connection!.Interrupt(25);
        park.Wait(12);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben的网络断了，等TA回来……"));
    }

    [Theory]
    [InlineData(0.02)]
    [InlineData(0.3)]
    [InlineData(6)]
    public void Player_returns_to_the_park_when_their_teammate_leaves_the_puzzle(double secondsUntilExit)
    {
        using var park = new TestPark();
        var (anna, ben) = (JoinPark(park, "anna"), JoinPark(park, "ben"));
        InviteToPuzzleAndAccept(park, anna, ben);
        anna.AnswerQuestion("从头开始");
        // Ben's character is gone once his scene starts to change. The three delays then let him
        // leave during loading, shortly after that, and well into the puzzle.
        park.RunUntil(() => ben.Self is null);
        park.Run(secondsUntilExit);
        ben.Do(EliminateDataManager.GoToPark);
        park.Run(3);
        // Anna must stay in the puzzle scene until she has acknowledged the message, and return to
        // the park only afterwards.
        Assert.Equal(SceneType.EliminateScene, anna.Do(() => SceneMan.Instance.GetCurrentSceneType()));
        anna.AnswerQuestion("确定");
        park.RunUntil(() => anna.Self is not null && anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
    }

    /// <summary>
    /// The rows give the hall, the index of the item, its side, the number of items on that side
    /// and the expected position. The count matters as well as the index: in the second hall, index
    /// 0 on the left starts at x = -16 with 25 items but at x = -19 with 26.
    /// </summary>
    [Theory]
    [InlineData(SceneType.EliminateScene, 0, true, 30, -19, 1, -3.78f)]
    [InlineData(SceneType.EliminateScene, 45, false, 46, 15, 5.5f, -0.12f)]
    [InlineData(SceneType.EliminateScene2, 0, true, 25, -16, 3, -5.84f)]
    [InlineData(SceneType.EliminateScene2, 1, true, 25, -17, 3, -7.06f)]
    [InlineData(SceneType.EliminateScene2, 8, false, 25, -17, 4.5f, -18.66f)]
    [InlineData(SceneType.EliminateScene2, 0, true, 26, -19, 3, -8.28f)]
    public void Puzzle_items_start_at_the_expected_positions(SceneType hall, int index, bool isLeft, int count, float x, float y, float z)
    {
        using var park = new TestPark();
        var anna = JoinPark(park, "anna");
        anna.Do(() => GameManager.Instance.SwitchScene(hall, 0, null));
        // Both halls report EliminateScene as the current type once they are loaded, so the wait
        // does not compare with hall.
        park.RunUntil(() => anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.EliminateScene);
        var place = anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneEliminateController>()!.GetPos(index, isLeft, count));
        Assert.InRange(Vector3.Distance(new Vector3(x, y, z), place), 0, 0.001f);
    }

    /// <param name="delay">The network delay of the arriving player, in seconds.</param>
    /// <param name="secondsUntilExit">Seconds from the start of the puzzle until the teammate leaves.</param>
    [Theory]
    [InlineData(0.2, 0)]
    [InlineData(0.6, 0.6)]
    public void Arriving_player_is_told_only_once_when_their_teammate_leaves(double delay, double secondsUntilExit)
    {
        using var park = new TestPark();
        var (anna, ben) = (JoinPark(park, "anna"), JoinPark(park, "ben", delay));
        InviteToPuzzleAndAccept(park, anna, ben);
        anna.AnswerQuestion("从头开始");
        park.RunUntil(() => GetPuzzleInfo(anna) is not null);
        park.Run(secondsUntilExit);
        anna.Do(EliminateDataManager.GoToPark);
        // Eight seconds leave room for a second message to arrive, without which the check for a
        // single one would mean little.
        park.Run(8);
        Assert.Single(ben.World.FindAll<UIMsgSecondaryConfirm>());
        ben.AnswerQuestion("确定");
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
    }

    /// <summary>
    /// Brings two players to the point where they can pick up items. The three seconds let the
    /// opening hints appear, so that CloseWindows can clear them before a test sends input.
    /// </summary>
    private static (ParkPlayer Anna, ParkPlayer Ben) StartPuzzle(TestPark park, string levelButton, double delay = 0.05)
    {
        var (anna, ben) = (JoinPark(park, "anna", delay), JoinPark(park, "ben"));
        InviteToPuzzleAndAccept(park, anna, ben);
        anna.AnswerQuestion(levelButton);
        park.RunUntil(() => GetPuzzleInfo(anna) is not null && GetPuzzleInfo(ben) is not null);
        park.Run(3);
        CloseWindows(anna, ben);
        return (anna, ben);
    }

    /// <summary>
    /// Unlike InviteToPuzzleAndAccept, this has no accepting step, because the resident joins
    /// without input from the test. Only anna has joined the park, so the first of the other
    /// players is a resident; the park must therefore be created with at least one.
    /// </summary>
    private static (ParkPlayer Player, long Mate) StartPuzzleWithResident(TestPark park)
    {
        var anna = JoinPark(park, "anna");
        var mate = anna.Do(() => GameManager.Instance.OtherPlayers.Keys.First());
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tpuzzle, Puzzle, ModelType.Mtidle, mate, 0));
        anna.AnswerQuestion("从头开始");
        park.RunUntil(() => GetPuzzleInfo(anna) is not null);
        return (anna, mate);
    }

    /// <summary>Records the names of all animations that the player's character plays from now on.</summary>
    private static HashSet<string> RecordAnimations(TestPark park, ParkPlayer player)
    {
        var animations = new HashSet<string>();
        // Samples the state after each frame for as long as the park runs, so the returned set
        // keeps growing after this method has returned. While a scene change leaves the player
        // without a character, an empty name is added instead.
        park.FrameFinished += () => animations.Add(player.Self?.avatarObject?.Get<Animator>()?.GetStateName() ?? "");
        return animations;
    }

    /// <summary>
    /// Checks the scene before it reads the data, so information that the manager may still hold
    /// after the player has returned to the park is not taken for a running puzzle.
    /// </summary>
    private static SCEliminateInfoPush? GetPuzzleInfo(ParkPlayer player) => player.Do(() =>
        SceneMan.Instance.GetCurrentSceneType() == SceneType.EliminateScene
            ? EliminateDataManager.Instance.CurrentEliminateInfoPush
            : null);

    /// <summary>
    /// Returns 0 when nothing is carried, so callers can compare with a Uid without checking for
    /// null.
    /// </summary>
    private static long GetCarriedItemUid(ParkPlayer player) =>
        player.Do(() => EliminateDataManager.Instance.SelectEliminageItem)?.GoodsData.Uid ?? 0;

    private static List<EliminateItem> FindItems(ParkPlayer player) => player.World.FindAll<EliminateItem>();

    /// <summary>Moves the player next to an item and picks it up.</summary>
    private static void PickUp(TestPark park, ParkPlayer player, EliminateItem item)
    {
        player.Do(() =>
        {
            // Places the player on the floor, 0.6 units from the item along the x axis, and turns
            // them towards it.
            player.Self!.ForceSetPosition(item.Transform.Position with { Y = 0 } - new Vector3(0.6f, 0, 0));
            player.Self.ForceSetRotation(90);
        });
        // The player's new position has to take effect before an item is selected.
        park.Run(0.4);
        // Select the item explicitly, because another one in the pile may be nearer to the player.
        player.Do(() => EliminateDataManager.Instance.SetDownItem(item));
        player.Do(() => player.World.FindFirst<GameInputs>()!.PickUpInput(true));
        park.Run(0.3);
    }

    private static void InviteToPuzzleAndAccept(TestPark park, ParkPlayer inviter, ParkPlayer invitee)
    {
        inviter.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tpuzzle, Puzzle, ModelType.Mtidle, invitee.Uid, 0));
        park.RunUntil(() => invitee.Window is ParkFacilityInviteeController);
        park.Run(0.5);
        // Takes the newest invitation in the list, because an earlier one may still be there when
        // a test invites the same player twice.
        invitee.Press(invitee.World.FindAll<ParkFacilityInviteeItemController>()[^1].OnClickJoin);
        // Returns only when both sides are ready: the invitee waits for a level, and the inviter
        // has the question that the caller must answer or close.
        park.RunUntil(() => invitee.Window is WaitingSelectLevel && inviter.World.FindFirst<UIMsgSecondaryConfirm>() is not null);
    }

    private static void CloseWindows(params ReadOnlySpan<ParkPlayer> players)
    {
        foreach (var player in players) player.Do(() => UIManager.Instance.ClearPopUpWindows());
    }

    /// <summary>
    /// Closes the windows that are open after joining. Tests identify the current step by the type
    /// of a player's Window, and a leftover window would hide the expected one.
    /// </summary>
    private static ParkPlayer JoinPark(TestPark park, string name, double delay = 0.05)
    {
        var player = park.Join(name, delay);
        CloseWindows(player);
        return player;
    }
}
