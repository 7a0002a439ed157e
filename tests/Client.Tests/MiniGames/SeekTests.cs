/*
 * Plays the game of finding objects in a picture with one or two simulated players, and checks
 * clicks, time penalties, scrolling, levels and saved progress. Each test creates its own park, so
 * nothing is shared between them. GetGame reads the state from a player's client, which changes
 * only after the park has run for a moment, so clicks are followed by park.Run. ClickItem finds a
 * right or wrong item through FindItem, which compares the keywords of the pictures with the open
 * targets of the current stage. RankedTests uses ClickItem too.
 */
using DefProto;
using State = DefProto.FindSomething.Types.State;

namespace Client.Tests.MiniGames;

public sealed class SeekTests
{
    [Fact]
    public void Players_find_all_items_together_and_go_on_to_the_next_level()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        park.Run(4);
        Assert.Equal(State.Running, GetGame(anna).FindSomethingInfo!.State);

        // A click on a wanted item must count, even if another item covers it.
        var wanted = anna.Do(() => FindItem(anna, isWanted: true).Get<UIRect>()!.ToSurface(default));
        // Recording has to start before the click, or its sound would be missed.
        var heard = anna.RecordSounds();
        anna.Hand.Press(wanted);
        // Wait, because a new item appears in the same place and can't be clicked immediately.
        park.Run(2);
        var targets = GetGame(ben).FindSomethingInfo!.Stages[0].Targets;
        // Anna clicked, but the count is read from Ben's client, so the find must have reached
        // both. A sum of 1 also rules out that one click counted twice.
        Assert.Equal(1, targets.Sum(target => target.Finish));
        Assert.Contains("Yes", heard);
        Assert.DoesNotContain("Error", heard);
        // Items that have been found disappear from the list.
        foreach (var player in new[] { anna, ben })
            Assert.Equal(
                targets.Select(target => target.Count - target.Finish).Where(left => left > 0).Select(left => $"{left}"),
                player.World.FindAll<UISeekTarget>().Select(target => target.m_NumText.Value));

        Assert.False(anna.World.FindFirst<MainUISeek>()!.clockAlarm.IsActive);

        // A click on a wrong item takes three seconds from both players.
        var end = GetGame(ben).FindSomethingInfo!.EndTimestamp;
        ClickItem(anna, isWanted: false);
        park.Run(0.2);
        Assert.Contains("Error", heard);
        // EndTimestamp is in milliseconds, so the three seconds are 3000. The end of the level
        // moves, which is why one wrong click shortens the time for both.
        Assert.Equal(end - 3000, GetGame(ben).FindSomethingInfo!.EndTimestamp);
        foreach (var player in new[] { anna, ben }) Assert.Contains("|－|3|", VisibleContent.Describe(player.World));

        FindAllItems();
        anna.Press(Assert.IsType<UISeekWIn>(anna.Window).OnClickNext);
        park.Run(0.5);
        // The next level needs both players. The first one to press the button waits until the
        // other has done so too.
        Assert.IsType<UISeekWait>(anna.Window);
        ben.Press(Assert.IsType<UISeekWIn>(ben.Window).OnClickNext);
        park.RunUntil(() => anna.Window is null);
        Assert.Equal(2, GetGame(anna).FindSomethingInfo!.Level);
        Assert.Equal("关卡2", anna.World.FindFirst<MainUISeek>()!.m_LevelTxt.Value);

        park.Run(4);
        FindAllItems();
        anna.Press("返回");
        park.WaitForLobby(anna);
        // Anna's departure must not take Ben out of the game: he keeps his window and leaves by
        // himself.
        Assert.IsType<UISeekWIn>(ben.Window);
        ben.Press("返回");
        park.WaitForLobby(ben);

        // The players take turns, so finds from both have to add up. The limit of 40 clicks keeps
        // the loop from running on if clicks stop counting, and the check for Win then reports it.
        void FindAllItems()
        {
            for (var clicks = 0; clicks < 40 && GetGame(anna).FindSomethingInfo!.State == State.Running; clicks++)
            {
                ClickItem(clicks % 2 == 0 ? anna : ben, isWanted: true);
                park.Run(0.2);
            }
            Assert.Equal(State.Win, GetGame(ben).FindSomethingInfo!.State);
            park.Run(1);
        }
    }

    [Fact]
    public void All_levels_can_be_won_and_the_players_progress_is_kept()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        var last = "";
        // Play all 12 levels, and one of the extra levels that follow.
        for (var level = 1; level <= 13; level++)
        {
            Assert.Equal(level, GetGame(anna).FindSomethingInfo!.Level);
            var sought = GetGame(anna).FindSomethingInfo!.Stages[0].Targets.ToString();
            // Compares neighbouring levels, so the same targets may come back later but not twice
            // in a row.
            Assert.NotEqual(last, sought);
            last = sought;
            park.Run(4);
            while (GetGame(anna).FindSomethingInfo!.State == State.Running)
            {
                ClickItem(anna, isWanted: true);
                park.Run(0.2);
            }
            foreach (var player in new[] { anna, ben })
            {
                // The gift window comes after levels 3, 6, 9 and 12, before the window about the
                // victory. It has to be closed first.
                if (level % 3 != 0) continue;
                park.RunUntil(() => player.Window is UISeekLevelGift);
                player.Press("继续");
            }
            foreach (var player in new[] { anna, ben })
            {
                park.RunUntil(() => player.Window is UISeekWIn);
                player.Press("下一关");
            }
            // The loop reads the level and its targets at once, so it waits here until the
            // finished level has been replaced.
            park.RunUntil(() => GetGame(anna).FindSomethingInfo!.State != State.Win);
        }
        park.Run(4);
        anna.Press(anna.World.FindAll<SubGameLeaveButton>()[0].OnClickLeave);
        Assert.IsType<UISeekExit>(anna.Window);
        anna.Press("离开");
        park.WaitForLobby(anna);
        // Thirteen levels are won, so the lobby must offer the fourteenth.
        park.RunUntil(() => GetNextLevel() == "14");

        // The player must keep their progress even after the lobby has closed.
        park.CloseClient(anna);
        park.Wait(120);
        anna = park.Join("anna");
        anna.Do(() => SubGameNavigation.GoToLobby(SubGameType.FindSomething));
        park.WaitForLobby(anna);
        park.RunUntil(() => GetNextLevel() == "14");

        // Gives null as long as the lobby shows no levels, so the waits above simply continue.
        string? GetNextLevel() => anna.World.FindAll<UIFormTeamNum>().FirstOrDefault()?.m_NumTxt.Value;
    }

    /// <summary>
    /// The magnifier's waiting time must end with the level. The test uses it late in level 1, so
    /// that it is still cooling down when the level is won.
    /// </summary>
    [Fact]
    public void Magnifier_can_be_used_again_at_the_start_of_a_level()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Play(SubGameType.FindSomething, anna);
        var screen = anna.World.FindAll<MainUISeek>().Single();
        for (park.Run(4); GetGame(anna).FindSomethingInfo!.State == State.Running; park.Run(0.2))
        {
            // CurrentStage counts from 0, so this is the third stage. The magnifier is used here
            // if it is ready.
            if (GetGame(anna).FindSomethingInfo!.CurrentStage == 2 && screen.coolDown.Fill == 0) anna.Press(screen.OnClickMagnifying);
            ClickItem(anna, isWanted: true);
        }
        // Without a waiting time still in progress here, the 0 expected in level 2 would prove
        // nothing.
        Assert.True(screen.coolDown.Fill > 0);
        park.RunUntil(() => anna.Window is UISeekWIn);
        anna.Press("下一关");
        park.RunUntil(() => GetGame(anna).FindSomethingInfo!.Level == 2);
        park.Run();
        Assert.Equal(0, screen.coolDown.Fill);
    }

    [Fact]
    public void Extra_levels_ask_for_different_items_each_time()
    {
        using var park = new TestPark();
        // Keeps the first level and removes the 11 that follow, so the extra levels begin at level
        // 2 and the test needn't play twelve. The table has to change before the game starts.
        park.Server.Tables.Get<Tables.TableFindSomethingLevel>()!.Rows.RemoveRange(1, 11);
        var anna = park.Join("anna");
        park.Play(SubGameType.FindSomething, anna);
        var sought = new HashSet<string>();
        for (var level = 1; level <= 4; level++)
        {
            // Add returns false for a known value, so each of the four levels must differ from all
            // before it, not just from the last one.
            Assert.True(sought.Add(GetGame(anna).FindSomethingInfo!.Stages.ToString()));
            // The three stages ask for 3, 4 and 5 items, so each level takes 12 right clicks.
            Assert.Equal([3, 4, 5], GetGame(anna).FindSomethingInfo!.Stages.Select(stage => stage.Targets.Sum(target => target.Count)));
            park.Run(4);
            while (GetGame(anna).FindSomethingInfo!.State == State.Running)
            {
                ClickItem(anna, isWanted: true);
                park.Run(0.2);
            }
            park.RunUntil(() => anna.Window is UISeekWIn);
            anna.Press("下一关");
            park.RunUntil(() => GetGame(anna).FindSomethingInfo!.State != State.Win);
        }
    }

    /// <summary>
    /// Anna wins level 1 alone, then enters level 2 with Ben, and both let the time run out.
    /// Afterwards the lobby must offer level 2 again.
    /// </summary>
    [Fact]
    public void Lobby_offers_the_same_level_again_when_friends_have_lost_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna);
        for (park.Run(4); GetGame(anna).FindSomethingInfo!.State == State.Running; park.Run(0.2)) ClickItem(anna, isWanted: true);
        park.RunUntil(() => anna.Window is UISeekWIn);
        anna.Press("返回");
        park.Play(SubGameType.FindSomething, anna, ben);
        Assert.Equal(2, GetGame(ben).FindSomethingInfo!.Level);
        // Waits until both have lost, for 120 seconds at most. Nobody clicks, so the time limit
        // decides.
        for (var i = 0; i < 120 && (anna.Window, ben.Window) is not (UISeekLose, UISeekLose); i++) park.Wait(1);
        foreach (var player in new[] { ben, anna })
        {
            player.Press("返回");
            park.WaitForLobby(player);
        }
        park.Run(2);
        var levels = ben.World.FindAll<UIFormTeamNum>();
        Assert.Equal("2", levels[0].m_NumTxt.Value);
        // Exactly one level may be marked as the current one, and it must be the first in the
        // list.
        Assert.Equal(levels[0], Assert.Single(levels, level => level.m_CurrentImageObj.IsActive));
    }

    /// <summary>The player must still be offered the levels that they have skipped.</summary>
    [Fact]
    public void Player_keeps_their_own_progress_after_playing_a_later_level_with_a_friend()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Anna plays level 1 alone, and then level 2 with Ben. The level of a shared game follows
        // Anna, but Ben hasn't won level 1, so he must be offered 1 afterwards and Anna 3.
        foreach (var players in (ParkPlayer[][])[[anna], [anna, ben]])
        {
            park.Play(SubGameType.FindSomething, players);
            for (park.Run(4); GetGame(anna).FindSomethingInfo!.State == State.Running; park.Run(0.2)) ClickItem(anna, isWanted: true);
            foreach (var player in players) player.Do(SubGameNavigation.ReturnToPark);
            park.RunUntil(() => Array.TrueForAll(players, player => player.Self is not null));
        }
        foreach (var (player, level) in new[] { (ben, "1"), (anna, "3") })
        {
            player.Do(() => SubGameNavigation.GoToLobby(SubGameType.FindSomething));
            park.WaitForLobby(player);
            park.RunUntil(() => player.World.FindAll<UIFormTeamNum>().FirstOrDefault()?.m_NumTxt.Value == level);
            player.Do(SubGameNavigation.ReturnToPark);
            park.RunUntil(() => player.Self is not null);
        }
    }

    /// <param name="friendLevel">The level that the friend has reached before.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(40)]
    public void Player_who_continues_without_their_friend_moves_up_by_three_levels_at_most(int friendLevel)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Saves Anna's level directly on the server, before she plays, instead of letting her win
        // up to 40 levels.
        park.Server.Invoke(() => park.Server.Accounts.Save(anna.Uid, "level FindSomething", new { Level = friendLevel }));
        // Anna plays alone, then with Ben, and then Ben continues without her. He starts without
        // progress and must end at 4 in both cases, three above level 1, even if Anna's level was
        // 40.
        foreach (var players in (ParkPlayer[][])[[anna], [anna, ben], [ben]])
        {
            park.Play(SubGameType.FindSomething, players);
            for (park.Run(4); GetGame(players[0]).FindSomethingInfo!.State == State.Running; park.Run(0.2))
                ClickItem(players[0], isWanted: true);
            foreach (var player in players) player.Do(App.ForceQuitSubGame);
            foreach (var player in players) park.WaitForLobby(player);
            // Anna leaves after the shared game, so that Ben plays the last one alone from the
            // lobby in which he stayed.
            if (players.Length == 2) anna.Do(SubGameNavigation.ReturnToPark);
        }
        park.CloseClient(ben);
        // Gives the lobby time to close, so the level shown after Ben's return must come from his
        // saved progress.
        park.Wait(120);
        ben = park.Join("ben");
        ben.Do(() => SubGameNavigation.GoToLobby(SubGameType.FindSomething));
        park.WaitForLobby(ben);
        park.RunUntil(() => ben.World.FindAll<UIFormTeamNum>().FirstOrDefault()?.m_NumTxt.Value == "4");
    }

    /// <summary>
    /// The player who begins to drag first controls the picture. The other one's view follows and
    /// is locked until the first one lets go.
    /// </summary>
    [Fact]
    public void Picture_scrolls_for_both_players_when_one_of_them_drags_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        park.Run(1);
        // A wide window shows the whole picture, and a narrow one only a part of it.
        Assert.Equal(0, GetPictureScrollView(anna).Most);
        foreach (var player in new[] { anna, ben }) player.Do(() => player.World.Surface.Resize(720, 1280));
        park.Run(0.1);
        Assert.True(GetPictureScrollView(anna).Most > 500);
        // The picture scrolls immediately, without waiting for the server's permission.
        anna.Do(() =>
        {
            GameService.Instance.OnCSFindSomethingSlideBegin();
            // The position is set in the same step as the request to drag, before any answer from
            // the server can arrive.
            GetPictureScrollView(anna).Share = 0.7f;
        });
        park.Run(0.2);
        ben.Do(() => GameService.Instance.OnCSFindSomethingSlideBegin());
        park.Run(0.2);
        Assert.Equal(0.7f, GetPictureScrollView(ben).Share, 0.01f);
        // Ben asked to drag while Anna was doing so. His view must be locked and stand where hers
        // does, and his request must not take the control from her.
        Assert.True(GetPictureScrollView(ben).IsLocked && !GetPictureScrollView(anna).IsLocked);
        anna.Do(() => GameService.Instance.OnCSFindSomethingSlideEnd());
        park.Run(0.2);
        Assert.False(GetPictureScrollView(ben).IsLocked);
    }

    [Fact]
    public void Picture_can_be_scrolled_again_when_the_player_who_was_dragging_it_disconnects()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        ben.Do(() => ben.World.Surface.Resize(720, 1280));
        anna.Do(() => GameService.Instance.OnCSFindSomethingSlideBegin());
        park.Run(0.2);
        Assert.True(GetPictureScrollView(ben).IsLocked);
        // Anna never reports the end of her drag here, so Ben's lock must disappear without that
        // message.
        anna.Connection!.Interrupt(40);
        park.Run(25);
        Assert.False(GetPictureScrollView(ben).IsLocked);
    }

    /// <param name="delay">The second player's network delay, in seconds.</param>
    /// <param name="pause">Seconds between the clicks of the two players.</param>
    [Theory]
    [InlineData(0.05, 0)]
    [InlineData(0.4, 1.2)]
    public void Click_costs_no_time_when_a_friend_has_just_found_the_last_item_of_the_same_kind(double delay, double pause)
    {
        using var park = new TestPark();
        var pictures = park.Server.Tables.Get<TableFindSomethingPic>()!;
        var level = park.Server.Tables.Get<TableFindSomethingLevel>()!.Rows[0];
        // The keyword that most pictures have is chosen because the level must contain two items
        // of this kind, one for each player's click.
        var usual = pictures.Rows.SelectMany(picture => picture.KeyWords ?? []).CountBy(key => key).MaxBy(kind => kind.Value).Key;
        // A keyword that shares no picture with the first one. Otherwise Ben's late click could
        // count as a find for the second stage, and the test would pass for the wrong reason.
        var other = pictures.Rows.Where(picture => picture.KeyWords?.Contains(usual) == false).SelectMany(picture => picture.KeyWords!)
            .First(key => !pictures.Rows.Any(picture => picture.KeyWords?.Contains(key) == true && picture.KeyWords.Contains(usual)));
        (level.KeyWords1, level.KeyWords2, level.Chest) = ([[usual, 1]], [[other, 1]], 0);
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay));
        park.Play(SubGameType.FindSomething, anna, ben);
        park.Run(4);
        var info = GetGame(anna).FindSomethingInfo!;
        var end = info.EndTimestamp;
        var things = info.Items.Values.Where(item => pictures.Find(item.Id)!.KeyWords!.Contains(usual)).ToArray();
        // Zip gives Anna the first item and Ben the second. With a pause of 0 the clicks follow
        // each other at once, and with 1.2 seconds Ben clicks later but over a slower connection.
        foreach (var (player, thing) in new[] { anna, ben }.Zip(things))
        {
            player.Do(() => GameService.Instance.OnCSFindSomethingClick(thing.Uuid));
            park.Run(pause);
        }
        park.Run(0.2);
        // A penalty would have moved the end by 3000 milliseconds.
        Assert.Equal(end, GetGame(ben).FindSomethingInfo!.EndTimestamp);
    }

    [Fact]
    public void Double_click_on_a_wrong_item_costs_time_only_once()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        park.Run(4);
        var fines = 0;
        // Counts penalties by the pushes with a negative offset that reach Ben's client. The
        // listener is added before the first click, so none is missed.
        ben.Do(() => EventDispatcher.Instance.AddListener<SCFindSomethingFlushPush>(
            EventType.FindSomethingFlushPush, push => fines += push.CountDownOffset < 0 ? 1 : 0));
        ClickItem(anna, isWanted: false);
        // Clicks the same place again before the park has run, so the second click comes before
        // any answer to the first.
        anna.Hand.Press(anna.World.Input.Frame.PointerPosition);
        park.Run(0.5);
        Assert.Equal(1, fines);

        while (GetGame(anna).FindSomethingInfo!.State == State.Running)
        {
            ClickItem(anna, isWanted: true);
            park.Run(0.2);
            // Ben clicks where Anna has just found an item. The item that was right a moment ago,
            // or its replacement, must not cost time.
            ben.Hand.Press(anna.World.Input.Frame.PointerPosition);
            park.Run(0.5);
        }
        Assert.Equal(1, fines);
    }

    /// <summary>
    /// Valid only while the player is in this game, because the result is assumed not to be null.
    /// Callers ask again after each step and so read the current state.
    /// </summary>
    private static SubGameFindSomething GetGame(ParkPlayer player) =>
        player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFindSomething>()!);

    private static ScrollView GetPictureScrollView(ParkPlayer player) =>
        player.Do(() => player.World.FindAll<MainUISeek>().Single().scroll);

    /// <summary>Clicks an item in the picture, even if other items cover it.</summary>
    /// <param name="isWanted">Whether to click an item that the players are looking for, or a wrong one.</param>
    internal static void ClickItem(ParkPlayer player, bool isWanted) =>
        player.Hand.Press(player.Do(() => ButtonSearch.Middle(FindItem(player, isWanted).Object)));

    private static SeekItemBtn FindItem(ParkPlayer player, bool isWanted)
    {
        var info = GetGame(player).FindSomethingInfo!;
        // A target stays open until Finish reaches Count: with Count 2, it is open at Finish 1 and
        // closed at 2. Items of a closed target then count as wrong ones.
        var open = info.Stages[info.CurrentStage].Targets.Where(target => target.Finish < target.Count)
            .Select(target => target.KeyId)
            .ToList();
        // Takes the first item whose keywords match an open target, or match none if isWanted is
        // false. Items with PicId 0 are skipped in both cases, because their picture isn't looked
        // up. First throws if nothing fits, so a test fails here instead of clicking at random.
        return player.World.FindAll<SeekItemBtn>()
            .First(
                item =>
                    item.PicId != 0 && TableManager.Instance.GetFindSomethingPicByID(item.PicId)!.KeyWords!.Any(open.Contains) == isWanted);
    }
}
