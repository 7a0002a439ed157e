namespace Client.Tests.Park;

public sealed class GoodsTests
{
    private const int Hammer = 200001;
    private const int HammerPrice = 20;
    private const int HammerSeconds = 3;
    private const int StartCoins = 500;

    [Fact]
    public void A_player_buys_a_look_and_everybody_sees_it()
    {
        const int Look = 300005;
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));

        anna.Do(() => GameManager.Instance.ChangeAvatar(Look));
        park.Run(0.5);
        Assert.NotEqual(Look, ben.See(anna)!.avatarID);

        var purchases = new List<string>();
        anna.Do(() => GameService.Instance.GoodsBuy(Look, 1, DefProto.Type.Erole, purchases.Add));
        park.RunUntil(() => anna.Do(() => DataManager.Instance.IsAvatarAvailable(Look)));
        Assert.NotEqual("", Assert.Single(purchases));
        Assert.Equal(StartCoins - 99, Coins(anna));

        anna.Do(() => GameManager.Instance.ChangeAvatar(Look));
        park.Run(0.5);
        Assert.Equal(Look, anna.Self!.avatarID);
        Assert.Equal(Look, ben.See(anna)!.avatarID);
    }

    [Fact]
    public void The_shop_says_what_a_look_costs_and_how_long_it_stays()
    {
        const int Look = 300005;
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickAvatar);
        park.RunUntil(() => anna.Window is ChooseAvatarController { list.Rows.Count: > 0 });
        var shop = (ChooseAvatarController)anna.Window!;
        var look = shop.list.Rows.Select(row => row.Get<ChooseAvatarItemController>()!).Single(look => look.GetAvatarID() == Look);
        Assert.Equal("99金币/07天", look.textInfo.Value);
        anna.Do(look.OnClick);
        anna.Press("购买");
        Assert.Contains("99", anna.World.FindFirst<GoodsBuyConfirmController>()!.textCost.Value);
        anna.Press("确定");
        park.RunUntil(() => look.textInfo.Value == "06天23小时后失效");
        anna.Press("使用");
        park.RunUntil(() => anna.Self!.avatarID == Look);
        Assert.Equal(StartCoins - 99, Coins(anna));
    }

    [Fact]
    public void Who_presses_again_while_a_slow_line_brings_a_look_pays_once()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", delay: 1.2);
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickAvatar);
        park.RunUntil(() => anna.Window is ChooseAvatarController { list.Rows.Count: > 0 });
        var shop = (ChooseAvatarController)anna.Window!;
        anna.Do(shop.list.Rows.Select(row => row.Get<ChooseAvatarItemController>()!).Single(look => look.GetAvatarID() == 300005).OnClick);
        anna.Press("购买");
        anna.Press("确定");
        park.Run(0.8);
        anna.Press("购买");
        park.Run(0.3);
        Assert.Null(anna.World.FindFirst<GoodsBuyConfirmController>());
        park.RunUntil(() => Coins(anna) == StartCoins - 99);
    }

    [Fact]
    public void Whoever_gives_a_gift_again_while_nothing_answers_has_given_it_once()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Road!.Cut(5);
        for (var i = 0; i < 3; i++)
        {
            anna.Do(() => GameService.Instance.GoodsBuyAndUse(100001, 1, ben.Uid, DefProto.Type.Egift, null));
            park.Run(1);
        }
        park.Run(5);
        Assert.Equal(StartCoins - 1, Coins(anna));
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(100001, 1, ben.Uid, DefProto.Type.Egift, null));
        park.Run(1);
        Assert.Equal(StartCoins - 2, Coins(anna));
    }

    /// <summary>Neither waits for the other's answer.</summary>
    [Fact]
    public void A_look_and_a_name_that_are_chosen_at_once_both_stay()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.4, jitter: 0), park.Join("ben"));
        var look = anna.Self!.avatarID == 300001 ? 300002 : 300001;
        anna.Do(() => GameManager.Instance.ChangeAvatar(look));
        park.Run(0.1);
        anna.Do(() => GameManager.Instance.ChangeName("安娜"));
        park.Run(0.1);
        anna.Do(() => GameManager.Instance.ChangeSex(DefProto.UserSex.UsFemale));
        park.Run(2);
        foreach (var seen in new[] { anna.Self!, ben.See(anna)! })
            Assert.Equal((look, "安娜"), (seen.avatarID, seen.playerData.nick_name));
    }

    [Fact]
    public void A_name_that_the_park_refuses_is_not_kept_for_others_either()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        for (var i = 1; i <= 6; i++)
        {
            anna.Do(() => GameManager.Instance.ChangeName($"安娜{i}"));
            park.Run(0.5);
        }
        var names = anna.Do(() => (HostAppInfo.Instance.nick_name, DataManager.Instance.roleData!.nick_name, anna.Self!.playerData.nick_name));
        Assert.Equal(("安娜5", "安娜5", "安娜5"), names);
    }

    [Fact]
    public void A_resident_puts_on_the_look_that_they_are_given()
    {
        const int Look = 300005;
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        var resident = anna.Do(() => GameManager.Instance.OtherPlayers.Values.Single(other => other.playerData.uid > 800_000));
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(Look, 1, resident.playerData.uid, DefProto.Type.Erole, null));
        park.RunUntil(() => anna.Do(() => resident.avatarID == Look));
        Assert.Equal(StartCoins - 99, Coins(anna));
    }

    /// <summary>The time of a game runs on while one reads.</summary>
    [Fact]
    public void A_look_from_a_friend_is_told_after_the_game()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.TferrisWheel, 2001, default, 0, 0));
        park.RunUntil(() => anna.Self!.IsCarried);
        ben.Do(() => GameService.Instance.GoodsBuyAndUse(300005, 1, anna.Uid, DefProto.Type.Erole, null));
        park.RunUntil(() => anna.Do(() => DataManager.Instance.IsAvatarAvailable(300005)));
        park.Run(1);
        Assert.Null(anna.World.FindFirst<GoodsReceivedController>());
        park.Leave(ben);
        park.Wait(60);
        Assert.Equal("收到ben给您购买的商品: ", anna.World.FindFirst<GoodsReceivedController>()!.textDesc.Value);
    }

    [Fact]
    public void A_hammered_player_stands_stunned_until_it_is_over()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => PropsManager.Instance.UseProp(Hammer, 1, ben.Uid));
        park.RunUntil(() => ben.Self!.inHammerDizz);
        Assert.Equal(StartCoins - HammerPrice, Coins(anna));

        var place = ben.Self!.Transform.Position;
        ben.Self.moveVector = System.Numerics.Vector2.UnitY;
        park.Run(HammerSeconds - 0.5);
        Assert.InRange(Vector3.Distance(place, ben.Self.Transform.Position), 0, 0.05f);
        Assert.True(anna.See(ben)!.inHammerDizz);
        Assert.NotNull(anna.See(ben)!.Object.FindBelow("Stars"));

        park.Run(1);
        Assert.False(anna.See(ben)!.inHammerDizz);
        Assert.InRange(Vector3.Distance(place, ben.Self.Transform.Position), 0.5f, 5);
        Assert.Null(anna.See(ben)!.Object.FindBelow("Stars"));
    }

    [Fact]
    public void A_boxed_player_flies_away_from_the_glove()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 3)));
        anna.Do(() => anna.Self!.ForceSetPosition(Vector3.Zero));
        park.Run(0.5);
        var (last, steps) = (3f, new List<float>());
        park.Lived += () => steps.Add(-last + (last = anna.See(ben)!.Transform.Position.Z));
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        park.RunUntil(() => anna.See(ben)!.Object.FindBelow("Stars") is not null);
        // Not when the news of it come: by then they would be about to get up.
        for (var i = 0; i < 3; i++) park.Run(0.1);
        Assert.InRange(last, 5, 6);
        park.Run(2.5);
        Assert.InRange(ben.Self!.Transform.Position.Z, 6, 8);
        Assert.InRange(last, 6, 8);
        // At 8 units a second, in one go.
        Assert.All(steps, step => Assert.InRange(step * 60, -0.5f, 10));
    }

    [Fact]
    public void A_boxed_player_is_asked_about_the_tree_they_land_at_when_they_choose_it()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var (min, max) = ben.Do(() =>
            ben.World.FindAll<Collider>().First(collider => collider.Object.Name == "WishingTreeCollider").Bounds);
        var edge = new Vector3(max.X, 0, (min.Z + max.Z) / 2);
        ben.Do(() => ben.Self!.ForceSetPosition(edge + Vector3.UnitX));
        anna.Do(() => anna.Self!.ForceSetPosition(edge + 4 * Vector3.UnitX));
        park.Run(1);
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        park.RunUntil(() => ben.Self!.Transform.Position.X < max.X);
        park.Run(2);
        Assert.Null(ben.Window);
        ben.Press(ben.World.FindAll<InteractiveTip>().Single().OnClickInteractive);
        park.RunUntil(() => ben.Window is UIWishingTree);
    }

    /// <summary>They stand still meanwhile, which nobody else knows.</summary>
    [Fact]
    public void A_boxed_player_who_reads_wishes_lies_where_the_others_see_them()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.WalkInto("WishingTreeCollider");
        park.RunUntil(() => ben.Window is UIWishingTree);
        var place = ben.Self!.Transform.Position;
        anna.Do(() => anna.Self!.ForceSetPosition(place + 3 * Vector3.UnitZ));
        park.Run(0.5);
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        park.RunUntil(() => Vector3.Distance(place, anna.See(ben)!.Transform.Position) > 3);
        park.Run(0.5);
        Assert.InRange(Vector3.Distance(ben.Self.Transform.Position, anna.See(ben)!.Transform.Position), 0, 0.3f);
    }

    /// <summary>The news of the flight come now early, now late, and none when it is over.</summary>
    [Fact]
    public void A_boxed_player_is_seen_where_they_lie()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.2), park.Join("ben", delay: 0.1, jitter: 0.2));
        for (var blow = 0; blow < 5; blow++)
        {
            ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 3)));
            anna.Do(() => anna.Self!.ForceSetPosition(Vector3.Zero));
            park.Run(1);
            anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
            park.Run(4);
            Assert.InRange(Vector3.Distance(ben.Self!.Transform.Position, anna.See(ben)!.Transform.Position), 0, 0.3f);
        }
    }

    /// <summary>Two who box each other in the same moment are both turned away from the other's flight.</summary>
    [Fact]
    public void A_boxed_player_flies_on_while_nobody_looks()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 3)));
        anna.Do(() => anna.Self!.ForceSetPosition(Vector3.Zero));
        park.Run(0.5);
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        park.RunUntil(() => anna.See(ben)!.Object.FindBelow("Stars") is not null);
        anna.Do(() => CameraController.Instance!.LookForward(-Vector3.UnitZ, 10));
        park.Run(0.6);
        anna.Do(() => CameraController.Instance!.LookForward(Vector3.UnitZ, 10));
        park.Run(0.2);
        Assert.InRange(anna.See(ben)!.Transform.Position.Z, 6, 8);
    }

    /// <summary>Also when it was held for free: each is used once, and the next one costs.</summary>
    [Fact]
    public void A_free_hammer_is_free_once()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var server = park.Server;
        server.Invoke(() =>
        {
            var player = server.Find(anna.Uid)!;
            server.Accounts.Change(player.Account, user => user.Props.Add(new DefProto.PlayerProps { Id = Hammer, Amount = 1 }));
            server.Get<Server.Wallet>().Show(player);
        });
        park.RunUntil(() => anna.Do(() => PropsManager.Instance.HaveFreeProps(Hammer)));
        foreach (var left in new[] { StartCoins, StartCoins - HammerPrice })
        {
            anna.Do(() => PropsManager.Instance.UseProp(Hammer, 1, ben.Uid));
            park.Run(0.5);
            Assert.Equal(left, Coins(anna));
            Assert.False(anna.Do(() => PropsManager.Instance.HaveFreeProps(Hammer)));
        }
    }

    private static int Coins(ParkPlayer player) => player.Do(() => (int)(DataManager.Instance.goldCoin + DataManager.Instance.giftCoin));
}
