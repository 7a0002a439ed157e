using DefProto;
using Type = DefProto.Type;

namespace Server.Tests;

public class GoodsTests
{
    private const int Trail = 200002;
    private const int Cue = 400002;

    [Theory]
    [InlineData(100005, 20, Type.Egift, true, "OBE-032")]
    [InlineData(200001, -5, Type.Eprops, true, "OBE-031")]
    [InlineData(200001, long.MaxValue, Type.Eprops, true, "OBE-031")]
    [InlineData(200001, 1, Type.Eprops, false, "OBE-103")]
    [InlineData(200001, 1, Type.Egift, true, "OBE-031")]
    [InlineData(200005, 1, Type.Eprops, true, "OBE-031")]
    public void What_cannot_be_bought_costs_nothing_and_does_nothing(int goods, long amount, Type type, bool isHere, string code)
    {
        using var test = new TestServer();
        var (buyer, target) = (test.Connect(), test.Connect());
        var (uid, targetUid) = (buyer.Enter("阿星").User.Uid, target.Enter("小屿").User.Uid);
        buyer.Join();
        if (isHere) target.Join();
        test.Run(0.2);
        var frames = buyer.Hear<SCSceneUpdate>("room.scene.update");

        var request = new CSGoodsBuyAndUse { Id = goods, Amount = amount, Type = type, TargetPlayerId = targetUid };
        Assert.Equal(code, buyer.Refused<SCGoodsBuyAndUse>("room.goods.use", request));
        test.Run(0.2);
        Assert.Equal(500, test.Park.Find(uid)!.Account.Gold);
        Assert.Empty(frames);
    }

    [Fact]
    public void What_is_paid_for_lasts_its_time_whoever_goes_and_comes_back()
    {
        using var test = new TestServer();
        var (buyer, friend) = (test.Connect(), test.Connect());
        var (uid, friendUid) = (buyer.Enter("阿星").User.Uid, friend.Enter("小屿").User.Uid);
        buyer.Join();
        // Gift coins are spent before gold coins.
        test.Park.Invoke(
            () => test.Park.Accounts.Change(test.Park.Find(uid)!.Account, user => user.AddMoney(Money.Types.Type.GiftCoin, 50)));
        buyer.Ask<SCGoodsBuyAndUse>("room.goods.use", new CSGoodsBuyAndUse { Id = Trail, Amount = 1, Type = Type.Eprops });
        friend.Link.Dispose();
        var now = test.Park.Clock.Milliseconds;
        for (var i = 0; i < 2; i++)
        {
            buyer.Ask<SCUserGoodsBuy>(
                "user.goods.buy", new CSUserGoodsBuy { Id = Cue, Amount = 1, Type = Type.Ecue, TargetUid = friendUid });
        }

        test.Run(2);
        buyer.Enter("阿星");
        Assert.Equal(Trail, Assert.Single(buyer.Join().Players.Single(player => player.Uid == uid).State.Props).PropsId);
        var cue = Assert.Single(test.Connect().Enter("小屿").User.Props, props => props.Id == Cue);
        Assert.Equal((Cue, now + 2 * 2592000_000L), (cue.Id, cue.Deadline));
        var purse = test.Park.Find(uid)!.Account;
        Assert.Equal((500 + 50 - 30 - 2 * 66, 0), (purse.Gold, purse.GiftCoins));
    }

    [Fact]
    public void A_look_is_worn_until_its_time_is_over_and_the_last_free_one_comes_back()
    {
        const int Look = 300005;
        const int Free = 300003;
        using var test = new TestServer();
        var player = test.Connect();
        player.Enter("阿星");
        for (var i = 0; i < 2; i++)
            player.Ask<SCGoodsBuy>("room.goods.buy", new CSGoodsBuy { Id = Look, Amount = 1, Type = Type.Erole });
        foreach (var look in new[] { Free, Look })
            player.Ask<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { Avatar = look } });
        foreach (var (days, worn) in new[] { (6, Look), (7, Look), (2, Free) })
        {
            test.Time.Advance(TimeSpan.FromDays(days));
            player = test.Connect();
            Assert.Equal(worn, player.Enter("阿星").User.Roles[0].Avatar);
        }
        var notices = player.Hear<SCGameMsgPush>("game.msg.push");
        player.Join();
        test.Run(4);
        Assert.Contains("已到期", Assert.Single(notices).Content);
    }

    [Fact]
    public void Whose_cue_has_run_out_reads_it_once()
    {
        using var test = new TestServer();
        var player = test.Connect();
        var uid = player.Enter("阿星").User.Uid;
        player.Ask<SCUserGoodsBuy>("user.goods.buy", new CSUserGoodsBuy { Id = Cue, Amount = 1, Type = Type.Ecue, TargetUid = uid });
        player.Ask<SCBilliardsChangeCue>("house.billiards.changeCue", new CSBilliardsChangeCue { CueId = Cue });
        foreach (var (days, told) in new[] { (29, 0), (2, 1), (1, 0) })
        {
            test.Time.Advance(TimeSpan.FromDays(days));
            player = test.Connect();
            player.Enter("阿星");
            var notices = player.Hear<SCGameMsgPush>("game.msg.push");
            player.Join();
            test.Run(4);
            Assert.Equal(told, notices.Count(notice => notice.Content == "球杆“枫木杆”已到期，已为你换回“新手木杆”。"));
        }
    }

    [Fact]
    public void Whose_look_runs_out_while_it_is_worn_may_still_take_another_name()
    {
        using var test = new TestServer();
        var player = test.Connect();
        player.Enter("阿星");
        foreach (var look in new[] { 300005, 300006 })
        {
            player.Ask<SCGoodsBuy>("room.goods.buy", new CSGoodsBuy { Id = look, Amount = 1, Type = Type.Erole });
            player.Ask<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { Avatar = look } });
        }
        test.Time.Advance(TimeSpan.FromDays(8));
        var renamed = player.Ask<CSRoleUpdate>(
            "login.role.update", new CSRoleUpdate { Role = new Role { Avatar = 300006, NickName = "小星" } });
        Assert.Equal("小星", renamed.Role.NickName);
        Assert.Equal(
            "OBE-006",
            player.Refused<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { Avatar = 300005 } }));
    }

    /// <summary>The machine's clock may have been wrong for an evening, so avatars that seem to have expired must not be deleted.</summary>
    [Fact]
    public void A_look_whose_time_is_over_outlasts_the_next_purchase()
    {
        using var test = new TestServer();
        var player = test.Connect();
        var uid = player.Enter("阿星").User.Uid;
        foreach (var look in new[] { 300005, 300006 })
        {
            player.Ask<SCGoodsBuy>("room.goods.buy", new CSGoodsBuy { Id = look, Amount = 1, Type = Type.Erole });
            test.Time.Advance(TimeSpan.FromDays(400));
            player = test.Connect();
            player.Enter("阿星");
        }
        Assert.Equal([300005, 300006], test.Park.Find(uid)!.Account.User.DecorateAvatars.Select(owned => owned.Id));
    }
}
