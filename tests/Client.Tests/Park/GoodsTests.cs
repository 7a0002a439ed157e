/*
 * Plays purchases, gifts and thrown props through a simulated park with one or two joined players,
 * and checks what the buyer and the others end up with. Tests act inside a player's Do or Press
 * and then let park time pass with Run, Wait or RunUntil, because a request shows its effect after
 * messages have travelled to the server and back. CountCoins adds up a player's money, and
 * expected sums are written as StartCoins minus prices, so a double or missing charge gives a
 * wrong total. See gives one player's view of another, which is compared with that other player's
 * Self.
 */
namespace Client.Tests.Park;

public sealed class GoodsTests
{
    private const int Hammer = 200001;
    /// <summary>
    /// Coins taken for a hammer when the player has no free one left.
    /// </summary>
    private const int HammerPrice = 20;
    /// <summary>
    /// How long the stun is expected to last. The test looks after 3 - 0.5 = 2.5 seconds, when the
    /// player must still stand still, and one second later, at 3.5, when they must be free.
    /// </summary>
    private const int HammerSeconds = 3;
    /// <summary>
    /// Coins that a player has right after joining, gold and gift coins together.
    /// </summary>
    private const int StartCoins = 500;

    [Fact]
    public void Avatar_can_be_worn_only_after_it_is_bought()
    {
        const int AvatarId = 300005;
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));

        // Wearing is tried before buying. The half second gives a wrongly accepted change time to
        // reach ben, so that the check on his side doesn't merely come too early.
        anna.Do(() => GameManager.Instance.ChangeAvatar(AvatarId));
        park.Run(0.5);
        Assert.NotEqual(AvatarId, ben.See(anna)!.avatarID);

        var purchases = new List<string>();
        anna.Do(() => GameService.Instance.GoodsBuy(AvatarId, 1, DefProto.Type.Erole, purchases.Add));
        park.RunUntil(() => anna.Do(() => DataManager.Instance.IsAvatarAvailable(AvatarId)));
        // Assert.Single fails on zero or several elements and otherwise returns the one it found,
        // so this checks both that the callback ran once and that it received a text that isn't
        // empty.
        Assert.NotEqual("", Assert.Single(purchases));
        Assert.Equal(StartCoins - 99, CountCoins(anna));

        anna.Do(() => GameManager.Instance.ChangeAvatar(AvatarId));
        park.Run(0.5);
        Assert.Equal(AvatarId, anna.Self!.avatarID);
        Assert.Equal(AvatarId, ben.See(anna)!.avatarID);
    }

    [Fact]
    public void Shop_shows_the_price_and_remaining_time_of_an_avatar()
    {
        const int AvatarId = 300005;
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Press(anna.Do(() => MainUI.Instance!).OnClickAvatar);
        // The pattern asks for the right window and for at least one row, because the search below
        // throws if the shop is still empty.
        park.RunUntil(() => anna.Window is ChooseAvatarController { list.Rows.Count: > 0 });
        var shop = (ChooseAvatarController)anna.Window!;
        // Single throws unless exactly one row offers the avatar.
        var look = shop.list.Rows.Select(row => row.Get<ChooseAvatarItemController>()!).Single(look => look.GetAvatarID() == AvatarId);
        Assert.Equal("99金币/07天", look.textInfo.Value);
        anna.Do(look.OnClick);
        anna.Press("购买");
        // The price must be on the confirmation window before the player agrees to pay.
        Assert.Contains("99", anna.World.FindFirst<GoodsBuyConfirmController>()!.textCost.Value);
        anna.Press("确定");
        // The label changes from a price to a countdown. Moments after buying 7 days, slightly
        // less than 7 days remain, which in whole hours is 6 days and 23 hours.
        park.RunUntil(() => look.textInfo.Value == "06天23小时后失效");
        anna.Press("使用");
        park.RunUntil(() => anna.Self!.avatarID == AvatarId);
        // Putting the avatar on must not cost anything more: 500 - 99 = 401.
        Assert.Equal(StartCoins - 99, CountCoins(anna));
    }

    [Fact]
    public void Avatar_is_paid_for_once_when_the_player_presses_buy_again_on_a_slow_connection()
    {
        using var park = new TestPark();
        // The delay of 1.2 seconds is longer than the 0.8 seconds between the two presses, so the
        // second one comes while the first purchase is still unanswered.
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
        // About 0.8 + 0.3 = 1.1 seconds after confirming, the answer is still on its way, and the
        // second press must not have opened another confirmation.
        Assert.Null(anna.World.FindFirst<GoodsBuyConfirmController>());
        // One payment leaves 401 coins, whereas two would leave 302.
        park.RunUntil(() => CountCoins(anna) == StartCoins - 99);
    }

    [Fact]
    public void Gift_is_paid_for_once_when_the_player_retries_while_disconnected()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // The connection is cut for 5 seconds, and the three gifts are sent at about 0, 1 and 2
        // seconds, so all of them fall into the gap.
        anna.Connection!.Interrupt(5);
        for (var i = 0; i < 3; i++)
        {
            anna.Do(() => GameService.Instance.GoodsBuyAndUse(100001, 1, ben.Uid, DefProto.Type.Egift, null));
            park.Run(1);
        }
        // After the loop's 3 seconds and these 5, the connection has been back for about 3
        // seconds, enough for anything held up to arrive.
        park.Run(5);
        Assert.Equal(StartCoins - 1, CountCoins(anna));
        // The retries count as one gift, but a new request on a working connection is a purchase
        // of its own, so the same gift is paid for again: 500 - 1 - 1 = 498.
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(100001, 1, ben.Uid, DefProto.Type.Egift, null));
        park.Run(1);
        Assert.Equal(StartCoins - 2, CountCoins(anna));
    }

    [Fact]
    public void Avatar_and_name_are_both_saved_when_changed_in_quick_succession()
    {
        using var park = new TestPark();
        // Without jitter, the delay is a steady 0.4 seconds. The three changes go out at 0, 0.1
        // and 0.2 seconds, before any answer to the first can be back.
        var (anna, ben) = (park.Join("anna", delay: 0.4, jitter: 0), park.Join("ben"));
        // Picks a look that differs from the present one, as the test would otherwise pass without
        // any change: 300001 gives 300002, and anything else gives 300001.
        var look = anna.Self!.avatarID == 300001 ? 300002 : 300001;
        anna.Do(() => GameManager.Instance.ChangeAvatar(look));
        park.Run(0.1);
        anna.Do(() => GameManager.Instance.ChangeName("安娜"));
        park.Run(0.1);
        // The look and the name must also survive a third change that is sent while both are
        // unanswered.
        anna.Do(() => GameManager.Instance.ChangeSex(DefProto.UserSex.UsFemale));
        park.Run(2);
        foreach (var seen in new[] { anna.Self!, ben.See(anna)! })
            Assert.Equal((look, "安娜"), (seen.avatarID, seen.playerData.nick_name));
    }

    [Fact]
    public void Player_keeps_their_name_when_the_server_rejects_a_new_one()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        // The first three names are accepted and the fourth is rejected. The pause after each lets
        // the answer arrive before the next attempt.
        for (var i = 1; i <= 4; i++)
        {
            anna.Do(() => GameManager.Instance.ChangeName($"安娜{i}"));
            park.Run(0.5);
        }
        // The client holds the name in three places. After the rejection, all of them must show
        // the last accepted name, not the one just tried.
        var names = anna.Do(
            () => (HostAppInfo.Instance.nick_name, DataManager.Instance.roleData!.nick_name, anna.Self!.playerData.nick_name));
        Assert.Equal(("安娜3", "安娜3", "安娜3"), names);
    }

    [Fact]
    public void Resident_wears_an_avatar_that_a_player_gives_them()
    {
        const int AvatarId = 300005;
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        // Residents are told apart from players by a uid above 800,000. Single also makes sure
        // that just one of them is present.
        var resident = anna.Do(() => GameManager.Instance.OtherPlayers.Values.Single(other => other.playerData.uid > 800_000));
        anna.Do(() => GameService.Instance.GoodsBuyAndUse(AvatarId, 1, resident.playerData.uid, DefProto.Type.Erole, null));
        park.RunUntil(() => anna.Do(() => resident.avatarID == AvatarId));
        Assert.Equal(StartCoins - 99, CountCoins(anna));
    }

    [Fact]
    public void Message_about_a_new_avatar_waits_until_the_ride_is_over()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.TferrisWheel, 2001, default, 0, 0));
        park.RunUntil(() => anna.Self!.IsCarried);
        ben.Do(() => GameService.Instance.GoodsBuyAndUse(300005, 1, anna.Uid, DefProto.Type.Erole, null));
        // Once the avatar is anna's, the message about it is due. The second after that gives its
        // window time to appear, which it must not do during the ride.
        park.RunUntil(() => anna.Do(() => DataManager.Instance.IsAvatarAvailable(300005)));
        park.Run(1);
        Assert.Null(anna.World.FindFirst<GoodsReceivedController>());
        // The giver has left by the time the message is shown, and it must still name him.
        park.CloseClient(ben);
        park.Wait(60);
        Assert.Equal("收到ben给您购买的商品: ", anna.World.FindFirst<GoodsReceivedController>()!.textDesc.Value);
    }

    [Fact]
    public void Player_cannot_walk_while_stunned_by_a_hammer()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        anna.Do(() => PropsManager.Instance.UseProp(Hammer, 1, ben.Uid));
        park.RunUntil(() => ben.Self!.inHammerDizz);
        Assert.Equal(StartCoins - HammerPrice, CountCoins(anna));

        var place = ben.Self!.Transform.Position;
        // The input stays set from here on. It must have no effect during the stun, and must move
        // ben as soon as the stun is over, without being set again.
        ben.Self.moveVector = System.Numerics.Vector2.UnitY;
        park.Run(HammerSeconds - 0.5);
        Assert.InRange(Vector3.Distance(place, ben.Self.Transform.Position), 0, 0.05f);
        Assert.True(anna.See(ben)!.inHammerDizz);
        Assert.NotNull(anna.See(ben)!.Object.FindBelow("Stars"));

        // This is half a second past the end of the stun, so the input that is still held must
        // have carried ben at least 0.5 units.
        park.Run(1);
        Assert.False(anna.See(ben)!.inHammerDizz);
        Assert.InRange(Vector3.Distance(place, ben.Self.Transform.Position), 0.5f, 5);
        Assert.Null(anna.See(ben)!.Object.FindBelow("Stars"));
    }

    [Fact]
    public void Player_is_knocked_back_by_a_boxing_glove()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // With anna at the origin and ben at Z = 3, the blow drives him along the Z axis, so his
        // flight can be measured by Z alone.
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 3)));
        anna.Do(() => anna.Self!.ForceSetPosition(Vector3.Zero));
        park.Run(0.5);
        var (last, steps) = (3f, new List<float>());
        // Records how far ben moves on anna's screen in each frame. Operands are evaluated from
        // left to right, so -last still reads the old value before the brackets store the new one:
        // going from 3 to 3.1 adds -3 + 3.1 = 0.1. The check at the end multiplies by 60 frames to
        // get units per second.
        park.FrameFinished += () => steps.Add(-last + (last = anna.See(ben)!.Transform.Position.Z));
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        park.RunUntil(() => anna.See(ben)!.Object.FindBelow("Stars") is not null);
        // Within 0.3 seconds, the attacker must see the other player fly back.
        for (var i = 0; i < 3; i++) park.Run(0.1);
        // Starting from Z = 3, he must have covered 2 to 3 units by now, and 3 to 5 units once he
        // has landed.
        Assert.InRange(last, 5, 6);
        park.Run(2.5);
        Assert.InRange(ben.Self!.Transform.Position.Z, 6, 8);
        Assert.InRange(last, 6, 8);
        // The other player must fly back smoothly, at no more than 10 units per second.
        Assert.All(steps, step => Assert.InRange(step * 60, -0.5f, 10));
    }

    [Fact]
    public void Wishing_tree_window_does_not_open_when_a_player_is_knocked_into_the_tree()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var (min, max) = ben.Do(() =>
            ben.World.FindAll<Collider>().First(collider => collider.Object.Name == "WishingTreeCollider").Bounds);
        // The middle of the tree's side that faces +X, at ground level. Ben stands 1 unit outside
        // it and anna 4 units, on the same line, so her blow drives him towards -X, into the tree.
        var edge = new Vector3(max.X, 0, (min.Z + max.Z) / 2);
        ben.Do(() => ben.Self!.ForceSetPosition(edge + Vector3.UnitX));
        anna.Do(() => anna.Self!.ForceSetPosition(edge + 4 * Vector3.UnitX));
        park.Run(1);
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        park.RunUntil(() => ben.Self!.Transform.Position.X < max.X);
        // Two seconds inside the collider would be enough for the window to open.
        park.Run(2);
        Assert.Null(ben.Window);
        // The window must still open when ben asks for it. Single requires that exactly one tip is
        // offered there.
        ben.Press(ben.World.FindAll<InteractiveTip>().Single().OnClickInteractive);
        park.RunUntil(() => ben.Window is UIWishingTree);
    }

    /// <summary>The window with the wishes stops the player from walking, but not from being knocked back.</summary>
    [Fact]
    public void Player_hit_while_reading_wishes_lands_in_the_same_place_on_every_screen()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.WalkInto("WishingTreeCollider");
        park.RunUntil(() => ben.Window is UIWishingTree);
        var place = ben.Self!.Transform.Position;
        // Anna stands on the +Z side, so that ben is thrown towards -Z.
        anna.Do(() => anna.Self!.ForceSetPosition(place + 3 * Vector3.UnitZ));
        park.Run(0.5);
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        park.RunUntil(() => Vector3.Distance(place, anna.See(ben)!.Transform.Position) > 3);
        park.Run(0.5);
        Assert.InRange(Vector3.Distance(ben.Self.Transform.Position, anna.See(ben)!.Transform.Position), 0, 0.3f);
    }

    [Fact]
    public void Player_hit_on_an_unsteady_connection_lands_in_the_same_place_on_every_screen()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.2), park.Join("ben", delay: 0.1, jitter: 0.2));
        // With jitter, a single blow could end well by luck, so it is repeated five times from the
        // same starting places.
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

    /// <summary>Characters outside the camera's view aren't animated, but they must still move.</summary>
    [Fact]
    public void Player_hit_by_a_boxing_glove_keeps_flying_while_off_screen()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 3)));
        anna.Do(() => anna.Self!.ForceSetPosition(Vector3.Zero));
        park.Run(0.5);
        anna.Do(() => PropsManager.Instance.UseProp(200003, 1, ben.Uid));
        park.RunUntil(() => anna.See(ben)!.Object.FindBelow("Stars") is not null);
        // Ben flies towards +Z, so a camera that looks towards -Z has him behind it. It turns back
        // 0.6 seconds later, and he must by then be as far as if he had been watched.
        anna.Do(() => CameraController.Instance!.LookForward(-Vector3.UnitZ, 10));
        park.Run(0.6);
        anna.Do(() => CameraController.Instance!.LookForward(Vector3.UnitZ, 10));
        park.Run(0.2);
        Assert.InRange(anna.See(ben)!.Transform.Position.Z, 6, 8);
    }

    [Fact]
    public void Free_hammer_can_be_used_only_once()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var server = park.Server;
        // Gives anna a free hammer on the server: the account is changed first, and then her
        // belongings are pushed. The wait below ends when her client knows of the hammer.
        server.Invoke(() =>
        {
            var player = server.Find(anna.Uid)!;
            server.Accounts.Change(player.Account, user => user.Props.Add(new DefProto.PlayerProps { Id = Hammer, Amount = 1 }));
            server.Get<Server.Wallet>().PushBelongings(player);
        });
        park.RunUntil(() => anna.Do(() => PropsManager.Instance.HaveFreeProps(Hammer)));
        // The first blow uses up the free hammer and leaves 500 coins. The second has to be paid
        // for and leaves 480. No free hammer may be reported after either.
        foreach (var left in new[] { StartCoins, StartCoins - HammerPrice })
        {
            anna.Do(() => PropsManager.Instance.UseProp(Hammer, 1, ben.Uid));
            park.Run(0.5);
            Assert.Equal(left, CountCoins(anna));
            Assert.False(anna.Do(() => PropsManager.Instance.HaveFreeProps(Hammer)));
        }
    }

    /// <summary>
    /// Adds gold and gift coins, so that it doesn't matter which of the two a purchase draws on.
    /// The sum is read inside Do, because DataManager.Instance must be the one of the given player.
    /// </summary>
    private static int CountCoins(ParkPlayer player) =>
        player.Do(() => (int)(DataManager.Instance.goldCoin + DataManager.Instance.giftCoin));
}
