using DefProto;
using State = DefProto.FindSomething.Types.State;

namespace Client.Tests.MiniGames;

public sealed class SeekTests
{
    [Fact]
    public void Two_find_everything_and_go_on_to_the_next_level()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        park.Run(4);
        Assert.Equal(State.Running, Game(anna).FindSomethingInfo!.State);

        // A click on a wanted item must count, even if another item covers it.
        var wanted = anna.Do(() => Find(anna, isSought: true).Get<UIRect>()!.ToSurface(default));
        var heard = anna.Listen();
        anna.Hand.Press(wanted);
        // Wait, because a new item appears in the same place and can't be clicked immediately.
        park.Run(2);
        var targets = Game(ben).FindSomethingInfo!.Stages[0].Targets;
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
        var end = Game(ben).FindSomethingInfo!.EndTimestamp;
        Click(anna, isSought: false);
        park.Run(0.2);
        Assert.Contains("Error", heard);
        Assert.Equal(end - 3000, Game(ben).FindSomethingInfo!.EndTimestamp);
        foreach (var player in new[] { anna, ben }) Assert.Contains("|－|3|", VisibleContent.Of(player.World));

        FindAll();
        anna.Press(Assert.IsType<UISeekWIn>(anna.Window).OnClickNext);
        park.Run(0.5);
        Assert.IsType<UISeekWait>(anna.Window);
        ben.Press(Assert.IsType<UISeekWIn>(ben.Window).OnClickNext);
        park.RunUntil(() => anna.Window is null);
        Assert.Equal(2, Game(anna).FindSomethingInfo!.Level);
        Assert.Equal("关卡2", anna.World.FindFirst<MainUISeek>()!.m_LevelTxt.Value);

        // Anna returns to the lobby, but Ben can go on looking at the result.
        park.Run(4);
        FindAll();
        anna.Press("返回");
        park.FindLobby(anna);
        Assert.IsType<UISeekWIn>(ben.Window);
        ben.Press("返回");
        park.FindLobby(ben);

        void FindAll()
        {
            for (var clicks = 0; clicks < 40 && Game(anna).FindSomethingInfo!.State == State.Running; clicks++)
            {
                Click(clicks % 2 == 0 ? anna : ben, isSought: true);
                park.Run(0.2);
            }
            Assert.Equal(State.Win, Game(ben).FindSomethingInfo!.State);
            park.Run(1);
        }
    }

    [Fact]
    public void All_levels_can_be_won_each_third_brings_a_gift_and_who_leaves_goes_on_from_there_another_time()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        var last = "";
        // Play one level more than there are. No level may ask for the same items as the one before.
        for (var level = 1; level <= 13; level++)
        {
            Assert.Equal(level, Game(anna).FindSomethingInfo!.Level);
            var sought = Game(anna).FindSomethingInfo!.Stages[0].Targets.ToString();
            Assert.NotEqual(last, sought);
            last = sought;
            park.Run(4);
            while (Game(anna).FindSomethingInfo!.State == State.Running)
            {
                Click(anna, isSought: true);
                park.Run(0.2);
            }
            foreach (var player in new[] { anna, ben })
            {
                if (level % 3 != 0) continue;
                park.RunUntil(() => player.Window is UISeekLevelGift);
                player.Press("继续");
            }
            foreach (var player in new[] { anna, ben })
            {
                park.RunUntil(() => player.Window is UISeekWIn);
                player.Press("下一关");
            }
            park.RunUntil(() => Game(anna).FindSomethingInfo!.State != State.Win);
        }
        park.Run(4);
        anna.Press(anna.World.FindAll<SubGameLeaveButton>()[0].OnClickLeave);
        Assert.IsType<UISeekExit>(anna.Window);
        anna.Press("离开");
        park.FindLobby(anna);
        park.RunUntil(() => NextLevel() == "14");

        // By now, the lobby has been closed, but the player's progress must not be lost.
        park.Leave(anna);
        park.Wait(120);
        anna = park.Join("anna");
        anna.Do(() => SubGameNavigation.GoTo(SubGameType.FindSomething));
        park.FindLobby(anna);
        park.RunUntil(() => NextLevel() == "14");

        string? NextLevel() => anna.World.FindAll<UIFormTeamNum>().FirstOrDefault()?.m_NumTxt.Value;
    }

    [Fact]
    public void The_magnifying_glass_is_ready_when_a_level_begins()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Play(SubGameType.FindSomething, anna);
        var screen = anna.World.FindAll<MainUISeek>().Single();
        for (park.Run(4); Game(anna).FindSomethingInfo!.State == State.Running; park.Run(0.2))
        {
            if (Game(anna).FindSomethingInfo!.CurrentStage == 2 && screen.coolDown.Fill == 0) anna.Press(screen.OnClickMagnifying);
            Click(anna, isSought: true);
        }
        Assert.True(screen.coolDown.Fill > 0);
        park.RunUntil(() => anna.Window is UISeekWIn);
        anna.Press("下一关");
        park.RunUntil(() => Game(anna).FindSomethingInfo!.Level == 2);
        park.Run();
        Assert.Equal(0, screen.coolDown.Fill);
    }

    [Fact]
    public void Past_the_last_level_something_else_is_sought_each_time()
    {
        using var park = new TestPark();
        park.Server.Tables.Get<Tables.TableFindSomethingLevel>()!.Rows.RemoveRange(1, 11);
        var anna = park.Join("anna");
        park.Play(SubGameType.FindSomething, anna);
        var sought = new HashSet<string>();
        for (var level = 1; level <= 4; level++)
        {
            Assert.True(sought.Add(Game(anna).FindSomethingInfo!.Stages.ToString()));
            Assert.Equal([3, 4, 5], Game(anna).FindSomethingInfo!.Stages.Select(stage => stage.Targets.Sum(target => target.Count)));
            park.Run(4);
            while (Game(anna).FindSomethingInfo!.State == State.Running)
            {
                Click(anna, isSought: true);
                park.Run(0.2);
            }
            park.RunUntil(() => anna.Window is UISeekWIn);
            anna.Press("下一关");
            park.RunUntil(() => Game(anna).FindSomethingInfo!.State != State.Win);
        }
    }

    [Fact]
    public void Friends_who_have_lost_a_level_meet_before_the_same_one_whoever_leaves_first()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna);
        for (park.Run(4); Game(anna).FindSomethingInfo!.State == State.Running; park.Run(0.2)) Click(anna, isSought: true);
        park.RunUntil(() => anna.Window is UISeekWIn);
        anna.Press("返回");
        park.Play(SubGameType.FindSomething, anna, ben);
        Assert.Equal(2, Game(ben).FindSomethingInfo!.Level);
        for (var i = 0; i < 120 && (anna.Window, ben.Window) is not (UISeekLose, UISeekLose); i++) park.Wait(1);
        foreach (var player in new[] { ben, anna })
        {
            player.Press("返回");
            park.FindLobby(player);
        }
        park.Run(2);
        var levels = ben.World.FindAll<UIFormTeamNum>();
        Assert.Equal("2", levels[0].m_NumTxt.Value);
        Assert.Equal(levels[0], Assert.Single(levels, level => level.m_CurrentImageObj.IsActive));
    }

    /// <summary>Otherwise, the player would never see the levels that the friend had already completed.</summary>
    [Fact]
    public void Who_wins_beside_a_friend_who_is_further_on_goes_on_where_they_were()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var players in (ParkPlayer[][])[[anna], [anna, ben]])
        {
            park.Play(SubGameType.FindSomething, players);
            for (park.Run(4); Game(anna).FindSomethingInfo!.State == State.Running; park.Run(0.2)) Click(anna, isSought: true);
            foreach (var player in players) player.Do(SubGameNavigation.ReturnToPark);
            park.RunUntil(() => Array.TrueForAll(players, player => player.Self is not null));
        }
        foreach (var (player, level) in new[] { (ben, "1"), (anna, "3") })
        {
            player.Do(() => SubGameNavigation.GoTo(SubGameType.FindSomething));
            park.FindLobby(player);
            park.RunUntil(() => player.World.FindAll<UIFormTeamNum>().FirstOrDefault()?.m_NumTxt.Value == level);
            player.Do(SubGameNavigation.ReturnToPark);
            park.RunUntil(() => player.Self is not null);
        }
    }

    [Fact]
    public void Who_plays_on_without_the_friend_who_was_further_on_keeps_what_they_win()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var players in (ParkPlayer[][])[[anna], [anna, ben], [ben]])
        {
            park.Play(SubGameType.FindSomething, players);
            for (park.Run(4); Game(players[0]).FindSomethingInfo!.State == State.Running; park.Run(0.2)) Click(players[0], isSought: true);
            foreach (var player in players) player.Do(App.ForceQuitSubGame);
            foreach (var player in players) park.FindLobby(player);
            if (players.Length == 2) anna.Do(SubGameNavigation.ReturnToPark);
        }
        park.Leave(ben);
        park.Wait(120);
        ben = park.Join("ben");
        ben.Do(() => SubGameNavigation.GoTo(SubGameType.FindSomething));
        park.FindLobby(ben);
        park.RunUntil(() => ben.World.FindAll<UIFormTeamNum>().FirstOrDefault()?.m_NumTxt.Value == "4");
    }

    [Fact]
    public void Who_pulls_the_picture_moves_it_for_the_other()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        park.Run(1);
        // A wide window shows the whole picture, and a narrow one only a part of it.
        Assert.Equal(0, Scroll(anna).Most);
        foreach (var player in new[] { anna, ben }) player.Do(() => player.World.Surface.Resize(720, 1280));
        park.Run(0.1);
        Assert.True(Scroll(anna).Most > 500);
        // A player can scroll the picture and release it before the server has allowed this.
        anna.Do(() =>
        {
            GameService.Instance.OnCSFindSomethingSlideBegin();
            Scroll(anna).Share = 0.7f;
        });
        park.Run(0.2);
        ben.Do(() => GameService.Instance.OnCSFindSomethingSlideBegin());
        park.Run(0.2);
        Assert.Equal(0.7f, Scroll(ben).Share, 0.01f);
        Assert.True(Scroll(ben).IsLocked && !Scroll(anna).IsLocked);
        anna.Do(() => GameService.Instance.OnCSFindSomethingSlideEnd());
        park.Run(0.2);
        Assert.False(Scroll(ben).IsLocked);
    }

    [Fact]
    public void Who_is_cut_off_while_pulling_the_picture_lets_go_of_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        ben.Do(() => ben.World.Surface.Resize(720, 1280));
        anna.Do(() => GameService.Instance.OnCSFindSomethingSlideBegin());
        park.Run(0.2);
        Assert.True(Scroll(ben).IsLocked);
        anna.Road!.Cut(40);
        park.Run(25);
        Assert.False(Scroll(ben).IsLocked);
    }

    /// <param name="delay">The second player's network delay, in seconds.</param>
    /// <param name="pause">Seconds between the clicks of the two players.</param>
    [Theory]
    [InlineData(0.05, 0)]
    [InlineData(0.4, 1.2)]
    public void Two_who_press_the_last_of_a_kind_at_once_but_each_another_one_are_both_right(double delay, double pause)
    {
        using var park = new TestPark();
        var pictures = park.Server.Tables.Get<TableFindSomethingPic>()!;
        var level = park.Server.Tables.Get<TableFindSomethingLevel>()!.Rows[0];
        var usual = pictures.Rows.SelectMany(picture => picture.KeyWords ?? []).CountBy(key => key).MaxBy(kind => kind.Value).Key;
        var other = pictures.Rows.Where(picture => picture.KeyWords?.Contains(usual) == false).SelectMany(picture => picture.KeyWords!)
            .First(key => !pictures.Rows.Any(picture => picture.KeyWords?.Contains(key) == true && picture.KeyWords.Contains(usual)));
        (level.KeyWords1, level.KeyWords2, level.Chest) = ([[usual, 1]], [[other, 1]], 0);
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay));
        park.Play(SubGameType.FindSomething, anna, ben);
        park.Run(4);
        var info = Game(anna).FindSomethingInfo!;
        var end = info.EndTimestamp;
        var things = info.Items.Values.Where(item => pictures.Find(item.Id)!.KeyWords!.Contains(usual)).ToArray();
        foreach (var (player, thing) in new[] { anna, ben }.Zip(things))
        {
            player.Do(() => GameService.Instance.OnCSFindSomethingClick(thing.Uuid));
            park.Run(pause);
        }
        park.Run(0.2);
        Assert.Equal(end, Game(ben).FindSomethingInfo!.EndTimestamp);
    }

    [Fact]
    public void A_wrong_thing_costs_once_and_what_a_friend_has_just_found_costs_nothing()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FindSomething, anna, ben);
        park.Run(4);
        var fines = 0;
        ben.Do(() => EventDispatcher.Instance.AddListener<SCFindSomethingFlushPush>(
            EventType.FindSomethingFlushPush, news => fines += news.CountDownOffset < 0 ? 1 : 0));
        Click(anna, isSought: false);
        anna.Hand.Press(anna.World.Input.Frame.Pointer);
        park.Run(0.5);
        Assert.Equal(1, fines);

        while (Game(anna).FindSomethingInfo!.State == State.Running)
        {
            Click(anna, isSought: true);
            park.Run(0.2);
            ben.Hand.Press(anna.World.Input.Frame.Pointer);
            park.Run(0.5);
        }
        Assert.Equal(1, fines);
    }

    private static SubGameFindSomething Game(ParkPlayer player) =>
        player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFindSomething>()!);

    private static ScrollView Scroll(ParkPlayer player) => player.Do(() => player.World.FindAll<MainUISeek>().Single().scroll);

    /// <summary>Clicks on an item in the picture, which other items may cover.</summary>
    /// <param name="isSought">Whether to choose an item that the players have to find now, or a wrong one.</param>
    internal static void Click(ParkPlayer player, bool isSought) =>
        player.Hand.Press(player.Do(() => ButtonSearch.Middle(Find(player, isSought).Object)));

    private static SeekItemBtn Find(ParkPlayer player, bool isSought)
    {
        var info = Game(player).FindSomethingInfo!;
        var open = info.Stages[info.CurrentStage].Targets.Where(target => target.Finish < target.Count)
            .Select(target => target.KeyId)
            .ToList();
        return player.World.FindAll<SeekItemBtn>()
            .First(
                item =>
                    item.PicId != 0 && TableManager.Instance.GetFindSomethingPicByID(item.PicId)!.KeyWords!.Any(open.Contains) == isSought);
    }
}
