using Client.Tests.Social;
using DefProto;
using EState = DefProto.EliminateDef.Types.EState;

namespace Client.Tests.Park;

public sealed class PuzzleTests
{
    private const int Puzzle = 11001;

    [Fact]
    public void Two_clear_a_level_together_and_go_on_to_the_next()
    {
        using var park = new TestPark();
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        var home = anna.Self!.Transform.Position;
        Partners.Pair(park, anna, ben);
        Invite(park, anna, ben);
        var waiting = Assert.IsType<WaitingSelectLevel>(ben.Window);
        Assert.Contains("LV1", waiting.m_TitileTxt.Value, StringComparison.Ordinal);
        anna.Answer("从头开始");
        park.RunUntil(() => InfoOf(anna) is not null && InfoOf(ben) is not null && anna.See(ben) is not null && ben.See(anna) is not null);
        park.Run(3);
        Assert.Contains(ben.World.FindAll<HintText>(), hint => hint.m_Text!.Value.Contains("凑齐三件相同", StringComparison.Ordinal));
        Clear(anna, ben);
        Assert.Equal(24, ItemsOf(anna).Count);
        Assert.Equal(16, Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 2f);
        Assert.All(ItemsOf(anna), item => Assert.InRange(item.Transform.Position.Y, -0.3f, 2));

        // A couple earns points by what it has solved.
        Assert.Equal(0, Partners.PointsOf(ben));

        var (heard, poses) = (anna.Listen(), Watch(park, anna));
        // What the row has most of comes next.
        for (var i = 0; i < 24; i++)
        {
            var player = i % 2 == 0 ? anna : ben;
            var row = InfoOf(player)!.CheckList.CountBy(goods => goods.Id).ToDictionary();
            var left = ItemsOf(player).Where(item => item.Get<Body>() is not null).ToList();
            var next = left.MaxBy(item => row.GetValueOrDefault(item.GoodsData.Id))!;
            PickUp(park, player, next);
            Assert.Equal(next.GoodsData.Uid, InfoCarried(player));
            player.Do(() => player.World.FindFirst<GameInputs>()!.ThrowInput(true));
            park.Run(2.4);
            Assert.False(player.Do(() => EliminateDataManager.Instance.IsPickUpItem()));
        }
        park.RunUntil(() => (InfoOf(ben)!.State, InfoOf(ben)!.CheckList.Count) == (EState.Ssuccess, 0));
        Assert.Equal(3, Partners.PointsOf(ben));
        park.RunUntil(() => ItemsOf(ben).Count == 0);
        park.Run(4.5);
        Assert.Equal((true, false), (heard.Contains("Win"), heard.Contains("Lost")));
        Assert.Equal((true, false), (poses.Contains("Win"), poses.Contains("Lose")));
        Assert.Equal("是否继续挑战难度LV2", Assert.IsType<UIEliminateWin>(anna.Window).m_InfoTxt.Value);
        Assert.False(Assert.IsType<UIEliminateWin>(ben.Window).m_BtnObj.IsActive);
        // Nobody has to wait for a friend who does not choose.
        ben.Hand.Press(Key.Escape);
        park.Run(0.5);
        Assert.Null(ben.Window);

        anna.Press(((UIEliminateWin)anna.Window!).LeftBtnOnClick);
        park.Run(2);
        Assert.Null(ben.Window);
        Assert.Equal((2, 30), (InfoOf(ben)!.Level, ItemsOf(ben).Count));
        ben.Press(ben.Do(() => MainUI.Instance!).OnClickEliminateLeave);
        ben.Answer("离开");
        anna.Answer("确定");
        foreach (var player in (ParkPlayer[])[anna, ben])
        {
            park.RunUntil(() => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
            Assert.Equal(2, player.Self!.playerData.eliminateLevel);
        }
        Assert.Equal(home, anna.Self!.Transform.Position with { Y = home.Y });
    }

    [Fact]
    public void A_full_row_loses_the_level_which_then_begins_again()
    {
        using var park = new TestPark();
        var (anna, ben) = Begin(park, "继续挑战");
        var (heard, poses) = (anna.Listen(), Watch(park, anna));
        while (InfoOf(anna)!.State == EState.Srunning)
        {
            var row = InfoOf(anna)!.CheckList.CountBy(goods => goods.Id).ToDictionary();
            PickUp(
                park, anna,
                ItemsOf(anna).Where(item => item.Get<Body>() is not null).MinBy(item => row.GetValueOrDefault(item.GoodsData.Id))!);
            anna.Do(() => anna.World.FindFirst<GameInputs>()!.ThrowInput(true));
            park.Run(2.4);
            Assert.InRange(InfoOf(anna)!.CheckList.Count, 1, 7);
        }
        Assert.Equal((EState.Sfailed, 7), (InfoOf(ben)!.State, InfoOf(ben)!.CheckList.Count));
        park.Run(3.5);
        Assert.Equal((false, true), (heard.Contains("Win"), heard.Contains("Lost")));
        Assert.Equal((false, true), (poses.Contains("Win"), poses.Contains("Lose")));
        anna.Do(Assert.IsType<UIEliminateLost>(anna.Window).LeftBtnOnClick);
        park.Run(2);
        Assert.Equal((1, EState.Srunning, 24), (InfoOf(ben)!.Level, InfoOf(ben)!.State, ItemsOf(ben).Count));
    }

    /// <summary>Six of seven places are taken, and the seventh thing makes three alike vanish while the next one flies.</summary>
    [Fact]
    public void A_thing_lands_where_three_others_have_just_made_room()
    {
        using var park = new TestPark();
        var (anna, ben) = Begin(park, "从头开始");
        var kinds = ItemsOf(anna).GroupBy(item => item.GoodsData.Id).ToList();
        foreach (var item in kinds.Take(3).SelectMany(kind => kind.Take(2)))
        {
            PickUp(park, anna, item);
            anna.Hand.Press(Key.F);
            park.Run(1.8);
        }
        PickUp(park, anna, kinds[0].ElementAt(2));
        var last = kinds[3].First().GoodsData.Uid;
        PickUp(park, ben, ItemsOf(ben).Single(item => item.GoodsData.Uid == last));
        anna.Hand.Press(Key.F);
        park.Run(0.8);
        ben.Hand.Press(Key.F);
        park.Run(0.8);
        var thrown = ItemsOf(anna).Single(item => item.GoodsData.Uid == last);
        for (var i = 0; i < 90; i++)
        {
            var before = thrown.Transform.Position;
            park.Run();
            Assert.InRange(Vector3.Distance(before, thrown.Transform.Position), 0, 1);
        }
        Assert.True(thrown.IsInMiddle);
    }

    [Fact]
    public void Arms_throw_a_thing_at_once_however_slow_the_line_is()
    {
        using var park = new TestPark();
        var (anna, _) = Begin(park, "从头开始", delay: 0.2);
        PickUp(park, anna, ItemsOf(anna)[0]);
        park.RunUntil(() => InfoCarried(anna) != 0);
        park.Run(1);
        anna.Hand.Press(Key.F);
        park.Run(0.5);
        Assert.Empty(anna.Self!.TwoHandThrowPointObj!.Children);
    }

    [Fact]
    public void A_click_reaches_what_lies_behind_other_things()
    {
        using var park = new TestPark();
        var (anna, _) = Begin(park, "从头开始");
        for (var i = 0; i < 4; i++)
        {
            var own = InfoOf(anna)!.Mates[anna.Uid].Goods.Select(goods => goods.Uid).ToHashSet();
            var pile = ItemsOf(anna).FindAll(item => own.Contains(item.GoodsData.Uid));
            var hindmost = pile.MaxBy(item => Vector3.Distance(item.Transform.Position, anna.Self!.Transform.Position))!;
            anna.Do(() => GameManager.Instance.Tap(Global.TAG_PuzzleThing, hindmost.Object.GetBelow<Collider>()!.Object));
            park.Run(i == 0 ? 5 : 2.5);
            Assert.Equal(hindmost.GoodsData.Uid, InfoCarried(anna));
            anna.Hand.Press(Key.F);
            park.Run(2);
        }
    }

    [Fact]
    public void A_resident_comes_along_helps_and_goes_home_again()
    {
        using var park = new TestPark(residents: 2);
        var (anna, mate) = BeginWithResident(park);
        park.Wait(60);
        Assert.InRange(InfoOf(anna)!.Mates[mate].Goods.Count, 0, 9);
        Assert.Equal(EState.Srunning, InfoOf(anna)!.State);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickEliminateLeave);
        anna.Answer("离开");
        park.RunUntil(() => anna.Self is not null && anna.Do(() => GameManager.Instance.OtherPlayers.ContainsKey(mate)));
    }

    [Fact]
    public void A_resident_does_their_half_without_keeping_the_player_waiting()
    {
        using var park = new TestPark(residents: 2);
        var (anna, mate) = BeginWithResident(park);
        park.Run(3);
        Clear(anna);
        while (InfoOf(anna)!.Mates[anna.Uid].Goods.Select(goods => goods.Uid).ToHashSet() is { Count: > 0 } own)
        {
            var row = InfoOf(anna)!.CheckList.CountBy(goods => goods.Id).ToDictionary();
            PickUp(
                park, anna,
                ItemsOf(anna).Where(item => own.Contains(item.GoodsData.Uid)).MaxBy(item => row.GetValueOrDefault(item.GoodsData.Id))!);
            anna.Do(() => anna.World.FindFirst<GameInputs>()!.ThrowInput(true));
            park.Run(4);
        }
        park.Wait(75);
        Assert.Equal(EState.Ssuccess, InfoOf(anna)!.State);
    }

    [Fact]
    public void Whoever_is_given_a_new_look_still_carries_what_they_did()
    {
        const int Present = 300005;
        using var park = new TestPark(residents: 2);
        var (anna, uid) = BeginWithResident(park);
        var mate = anna.Do(() => GameManager.Instance.GetPlayer(uid)!);
        park.RunUntil(() => mate.TwoHandThrowPointObj!.Children.Count > 0);
        var carried = mate.TwoHandThrowPointObj!.Children[0];
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(Present, 1, uid, DefProto.Type.Erole, null, null));
        park.RunUntil(() => mate.avatarID == Present);
        Assert.Equal([carried], mate.TwoHandThrowPointObj!.Children);
    }

    [Fact]
    public void Either_may_call_the_puzzle_off_before_it_begins()
    {
        using var park = new TestPark();
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        Invite(park, anna, ben);
        ben.Press("close", Assert.IsType<WaitingSelectLevel>(ben.Window));
        park.Run(1);
        Assert.Null(ben.Window);
        Assert.Empty(anna.World.FindAll<UIMsgSecondaryConfirm>());
        Invite(park, anna, ben);
        anna.Press(anna.World.FindFirst<UIMsgSecondaryConfirm>()!.OnClickClose);
        park.Run(1);
        Assert.Null(ben.Window);
        Assert.Equal(SceneType.ParkScene, ben.Do(() => SceneMan.Instance.GetCurrentSceneType()));
    }

    [Fact]
    public void Whose_mate_loses_the_line_reads_why_nobody_helps()
    {
        using var park = new TestPark();
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        Invite(park, anna, ben);
        anna.Answer("从头开始");
        park.RunUntil(() => InfoOf(anna) is not null && InfoOf(ben) is not null);
        ben.Road!.Cut(25);
        park.Wait(12);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben的网络断了，等TA回来……"));
    }

    [Theory]
    [InlineData(0.02)]
    [InlineData(0.3)]
    [InlineData(6)]
    public void Who_is_alone_in_the_hall_is_told_and_led_back(double after)
    {
        using var park = new TestPark();
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben"));
        Invite(park, anna, ben);
        anna.Answer("从头开始");
        park.RunUntil(() => ben.Self is null);
        park.Run(after);
        ben.Do(EliminateDataManager.GoToPark);
        park.Run(3);
        Assert.Equal(SceneType.EliminateScene, anna.Do(() => SceneMan.Instance.GetCurrentSceneType()));
        anna.Answer("确定");
        park.RunUntil(() => anna.Self is not null && anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
    }

    [Theory]
    [InlineData(SceneType.EliminateScene, 0, true, 30, -19, 1, -3.78f)]
    [InlineData(SceneType.EliminateScene, 45, false, 46, 15, 5.5f, -0.12f)]
    [InlineData(SceneType.EliminateScene2, 0, true, 25, -16, 3, -5.84f)]
    [InlineData(SceneType.EliminateScene2, 1, true, 25, -17, 3, -7.06f)]
    [InlineData(SceneType.EliminateScene2, 8, false, 25, -17, 4.5f, -18.66f)]
    [InlineData(SceneType.EliminateScene2, 0, true, 26, -19, 3, -8.28f)]
    public void Piles_are_laid_out_alike_for_both(SceneType hall, int index, bool isLeft, int count, float x, float y, float z)
    {
        using var park = new TestPark();
        var anna = Enter(park, "anna");
        anna.Do(() => GameManager.Instance.SwitchScene(hall, 0, null));
        park.RunUntil(() => anna.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.EliminateScene);
        var place = anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneEliminateController>()!.GetPos(index, isLeft, count));
        Assert.InRange(Vector3.Distance(new Vector3(x, y, z), place), 0, 0.001f);
    }

    /// <summary>Two friends stand in the hall, and the level runs.</summary>
    /// <param name="delay">That of the second's line.</param>
    /// <param name="stay">How long the first is in the hall.</param>
    [Theory]
    [InlineData(0.2, 0)]
    [InlineData(0.6, 0.6)]
    public void Who_comes_to_the_hall_as_the_other_leaves_reads_it_once(double delay, double stay)
    {
        using var park = new TestPark();
        var (anna, ben) = (Enter(park, "anna"), Enter(park, "ben", delay));
        Invite(park, anna, ben);
        anna.Answer("从头开始");
        park.RunUntil(() => InfoOf(anna) is not null);
        park.Run(stay);
        anna.Do(EliminateDataManager.GoToPark);
        park.Run(8);
        Assert.Single(ben.World.FindAll<UIMsgSecondaryConfirm>());
        ben.Answer("确定");
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
    }

    private static (ParkPlayer Anna, ParkPlayer Ben) Begin(TestPark park, string from, double delay = 0.05)
    {
        var (anna, ben) = (Enter(park, "anna", delay), Enter(park, "ben"));
        Invite(park, anna, ben);
        anna.Answer(from);
        park.RunUntil(() => InfoOf(anna) is not null && InfoOf(ben) is not null);
        park.Run(3);
        Clear(anna, ben);
        return (anna, ben);
    }

    private static (ParkPlayer Player, long Mate) BeginWithResident(TestPark park)
    {
        var anna = Enter(park, "anna");
        var mate = anna.Do(() => GameManager.Instance.OtherPlayers.Keys.First());
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tpuzzle, Puzzle, ModelType.Mtidle, mate, 0));
        anna.Answer("从头开始");
        park.RunUntil(() => InfoOf(anna) is not null);
        return (anna, mate);
    }

    /// <summary>All that a player's figure does from now on.</summary>
    private static HashSet<string> Watch(TestPark park, ParkPlayer player)
    {
        var poses = new HashSet<string>();
        park.Lived += () => poses.Add(player.Self?.avatarObject?.Get<Animator>()?.StateName() ?? "");
        return poses;
    }

    private static SCEliminateInfoPush? InfoOf(ParkPlayer player) => player.Do(() =>
        SceneMan.Instance.GetCurrentSceneType() == SceneType.EliminateScene
            ? EliminateDataManager.Instance.CurrentEliminateInfoPush
            : null);

    private static long InfoCarried(ParkPlayer player) =>
        player.Do(() => EliminateDataManager.Instance.SelectEliminageItem)?.GoodsData.Uid ?? 0;

    private static List<EliminateItem> ItemsOf(ParkPlayer player) => player.World.FindAll<EliminateItem>();

    /// <summary>Has a player walk up to something and take it.</summary>
    private static void PickUp(TestPark park, ParkPlayer player, EliminateItem item)
    {
        player.Do(() =>
        {
            player.Self!.ForceSetPosition(item.Transform.Position with { Y = 0 } - new Vector3(0.6f, 0, 0));
            player.Self.ForceSetRotation(90);
        });
        park.Run(0.4);
        // In a heap another one may be nearer.
        player.Do(() => EliminateDataManager.Instance.SetDownItem(item));
        player.Do(() => player.World.FindFirst<GameInputs>()!.PickUpInput(true));
        park.Run(0.3);
    }

    private static void Invite(TestPark park, ParkPlayer anna, ParkPlayer ben)
    {
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tpuzzle, Puzzle, ModelType.Mtidle, ben.Uid, 0));
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        park.Run(0.5);
        ben.Press(ben.World.FindAll<ParkFacilityInviteeItemController>()[^1].OnClickJoin);
        park.RunUntil(() => ben.Window is WaitingSelectLevel && anna.World.FindFirst<UIMsgSecondaryConfirm>() is not null);
    }

    private static void Clear(params ReadOnlySpan<ParkPlayer> players)
    {
        foreach (var player in players) player.Do(() => UIManager.Instance.ClearPopUpWindows());
    }

    private static ParkPlayer Enter(TestPark park, string name, double delay = 0.05)
    {
        var player = park.Join(name, delay);
        Clear(player);
        return player;
    }
}
