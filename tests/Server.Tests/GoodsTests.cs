/*
 * Checks what happens to gold, effects, avatars and cues when players buy goods, reconnect or let
 * things expire. The tests buy through the same requests as a client, then either run the server
 * for seconds or advance its time by days, and connect again to see what a returning player gets.
 * Notices about expired goods are recorded after the login but before JoinScene, which the tests
 * follow with a few seconds of running time so that the notices can arrive.
 */
using DefProto;
using Type = DefProto.Type;

namespace Server.Tests;

public class GoodsTests
{
    private const int TrailId = 200002;
    private const int CueId = 400002;

    [Theory]
    [InlineData(100005, 20, Type.Egift, true, "OBE-032")]
    [InlineData(200001, -5, Type.Eprops, true, "OBE-031")]
    [InlineData(200001, long.MaxValue, Type.Eprops, true, "OBE-031")]
    [InlineData(200001, 1, Type.Eprops, false, "OBE-103")]
    [InlineData(200001, 1, Type.Egift, true, "OBE-031")]
    [InlineData(200005, 1, Type.Eprops, true, "OBE-031")]
    [InlineData(100007, 1, Type.Egift, true, "OBE-103")]
    [InlineData(100018, 1, Type.Egift, true, "OBE-103")]
    [InlineData(200000, 1, Type.Egift, true, "OBE-031")]
    public void Rejected_purchase_costs_nothing_and_has_no_effect(
        int goodsId, long amount, Type type, bool isTargetInPark, string errorCode)
    {
        using var test = new TestServer();
        var (buyer, target) = (test.Connect(), test.Connect());
        var (uid, targetUid) = (buyer.LogIn("阿星").User.Uid, target.LogIn("小屿").User.Uid);
        buyer.JoinScene();
        if (isTargetInPark) target.JoinScene();
        // Lets the updates about the arrival of the players go out first, so that a frame recorded
        // later can only come from the purchase.
        test.Run(0.2);
        var frames = buyer.RecordPushes<SCSceneUpdate>("room.scene.update");

        // The rows include a negative amount, which must not pay gold out, and one so large that
        // multiplying it by a price of 2 would already overflow a long.
        var request = new CSGoodsBuyAndUse { Id = goodsId, Amount = amount, Type = type, TargetPlayerId = targetUid };
        Assert.Equal(errorCode, buyer.GetRequestError<SCGoodsBuyAndUse>("room.goods.use", request));
        test.Run(0.2);
        // Players start with 500 gold, so this is the untouched balance.
        Assert.Equal(500, test.Park.Find(uid)!.Account.Gold);
        Assert.Empty(frames);
    }

    [Fact]
    public void Purchased_items_last_as_long_as_they_should_when_players_reconnect()
    {
        using var test = new TestServer();
        var (buyer, friend) = (test.Connect(), test.Connect());
        var (uid, friendUid) = (buyer.LogIn("阿星").User.Uid, friend.LogIn("小屿").User.Uid);
        buyer.JoinScene();
        // Add some gift coins, which must be spent before gold coins.
        test.Park.Invoke(
            () => test.Park.Accounts.Change(test.Park.Find(uid)!.Account, user => user.AddMoney(Money.Types.Type.GiftCoin, 50)));
        buyer.SendRequest<SCGoodsBuyAndUse>("room.goods.use", new CSGoodsBuyAndUse { Id = TrailId, Amount = 1, Type = Type.Eprops });
        // The friend is offline while the cues are bought for them, and must find them at the next
        // login.
        friend.Link.Dispose();
        // No time passes between this line and the purchases, so the deadline can be compared
        // exactly.
        var now = test.Park.Clock.Milliseconds;
        for (var i = 0; i < 2; i++)
        {
            buyer.SendRequest<SCUserGoodsBuy>(
                "user.goods.buy", new CSUserGoodsBuy { Id = CueId, Amount = 1, Type = Type.Ecue, TargetUid = friendUid });
        }

        test.Run(2);
        buyer.LogIn("阿星");
        Assert.Equal(TrailId, Assert.Single(buyer.JoinScene().Players.Single(player => player.Uid == uid).State.Props).PropsId);
        var cue = Assert.Single(test.Connect().LogIn("小屿").User.Props, props => props.Id == CueId);
        // A cue lasts 2,592,000 seconds, or 30 days. The second one extends the first to 60 days
        // instead of replacing it or adding another entry.
        Assert.Equal((CueId, now + 2 * 2592000_000L), (cue.Id, cue.Deadline));
        var account = test.Park.Find(uid)!.Account;
        // The trail costs 30 and uses up gift coins first, which leaves 20 of them. The first cue
        // for 66 takes those and 46 gold, the second one 66 gold, so 388 gold remain.
        Assert.Equal((500 + 50 - 30 - 2 * 66, 0), (account.Gold, account.GiftCoins));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Steps_stay_small_messages_when_a_player_has_many_effects(bool showsEmojis)
    {
        const int BlessingId = 100008;
        using var test = new TestServer();
        var (friend, player) = (test.Connect(), test.Connect());
        friend.LogIn("小屿");
        friend.JoinScene();
        var uid = player.LogIn("阿星").User.Uid;
        var blessing = new PlayerStateProps { PropsId = BlessingId, Deadline = test.Park.Clock.Milliseconds + 600_000 };
        test.Park.Invoke(() =>
        {
            // The first login was needed to get the uid. The effects are saved after it, and the
            // second login below makes the server load them.
            test.Park.Accounts.Save(uid, "effects", new PlayerState { Props = { Enumerable.Repeat(blessing, 99) } });
            test.Park.Accounts.Change(test.Park.Find(uid)!.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, 10_000));
        });
        player.LogIn("阿星");
        player.JoinScene();
        player.SendRequest<SCGoodsBuyAndUse>("room.goods.use", new CSGoodsBuyAndUse { Id = TrailId, Amount = 99, Type = Type.Eprops });
        friend.SendRequest<SCGoodsBuyAndUse>(
            "room.goods.use", new CSGoodsBuyAndUse { Id = BlessingId, Amount = 1, Type = Type.Egift, TargetPlayerId = uid });
        var frames = friend.RecordPushes<SCSceneUpdate>("room.scene.update");
        for (var i = 0; i < 50; i++)
        {
            var step = new CSPlayerUpdate { Transform = new PlayerTransform { Rotation = i } };
            if (showsEmojis) step.State = new PlayerState { Emoji = i };
            player.Link.Notify("room.player.update", step);
            test.Run(0.1);
        }
        test.Run(1);
        // Takes the last state that the friend received for a player, skipping frames without
        // players or without a state.
        var state = frames.Select(frame => frame.Frame.Players.LastOrDefault()?.State).OfType<PlayerState>().Last();
        if (showsEmojis) Assert.Equal(49, state.Emoji);
        var effects = state.Props.CountBy(effect => effect.PropsId).Select(kind => (kind.Key, kind.Value));
        // The 99 saved blessings and the new one have to end up as a single effect, while the 99
        // trails stay separate. Order sorts by id, so the blessing comes first.
        Assert.Equal([(BlessingId, 1), (TrailId, 99)], effects.Order());
        // The full list of 100 effects has to reach the friend, but not with each step. Repeating
        // it in every frame would push the average size over the limit.
        Assert.InRange(frames.Average(frame => frame.CalculateSize()), 10, showsEmojis ? 250 : 70);
    }

    [Fact]
    public void Player_wears_their_last_free_avatar_again_when_a_bought_one_expires()
    {
        const int BoughtAvatarId = 300005;
        const int FreeAvatarId = 300003;
        using var test = new TestServer();
        var player = test.Connect();
        player.LogIn("阿星");
        // Two purchases of a week each add up to 14 days.
        for (var i = 0; i < 2; i++)
            player.SendRequest<SCGoodsBuy>("room.goods.buy", new CSGoodsBuy { Id = BoughtAvatarId, Amount = 1, Type = Type.Erole });
        // The free avatar is worn first, so that there is one to go back to when the bought one
        // expires.
        foreach (var avatarId in new[] { FreeAvatarId, BoughtAvatarId })
            player.SendRequest<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { Avatar = avatarId } });
        // The days add up to 6, 13 and 15. Day 13 lies beyond a single week, so it shows that the
        // second purchase counted, and day 15 is the first check after the end.
        foreach (var (days, worn) in new[] { (6, BoughtAvatarId), (7, BoughtAvatarId), (2, FreeAvatarId) })
        {
            test.Time.Advance(TimeSpan.FromDays(days));
            player = test.Connect();
            Assert.Equal(worn, player.LogIn("阿星").User.Roles[0].Avatar);
        }
        var notices = player.RecordPushes<SCGameMsgPush>("game.msg.push");
        player.JoinScene();
        test.Run(4);
        Assert.Contains("已到期", Assert.Single(notices).Content);
    }

    [Fact]
    public void Player_is_told_once_when_their_billiard_cue_has_expired()
    {
        using var test = new TestServer();
        var player = test.Connect();
        var uid = player.LogIn("阿星").User.Uid;
        player.SendRequest<SCUserGoodsBuy>(
            "user.goods.buy", new CSUserGoodsBuy { Id = CueId, Amount = 1, Type = Type.Ecue, TargetUid = uid });
        player.SendRequest<SCBilliardsChangeCue>("house.billiards.changeCue", new CSBilliardsChangeCue { CueId = CueId });
        // The days add up to 29, 31 and 32, around the cue's end after 30 days. The notice is due
        // on day 31 and must not come again on the next visit.
        foreach (var (days, expectedNotices) in new[] { (29, 0), (2, 1), (1, 0) })
        {
            test.Time.Advance(TimeSpan.FromDays(days));
            player = test.Connect();
            player.LogIn("阿星");
            var notices = player.RecordPushes<SCGameMsgPush>("game.msg.push");
            player.JoinScene();
            test.Run(4);
            // The text says that the cue has expired and that the player has the beginner's cue
            // again.
            Assert.Equal(expectedNotices, notices.Count(notice => notice.Content == "球杆“枫木杆”已到期，已为你换回“新手木杆”。"));
        }
    }

    [Fact]
    public void Player_can_change_their_name_when_the_avatar_they_wear_has_expired()
    {
        using var test = new TestServer();
        var player = test.Connect();
        player.LogIn("阿星");
        foreach (var avatarId in new[] { 300005, 300006 })
        {
            player.SendRequest<SCGoodsBuy>("room.goods.buy", new CSGoodsBuy { Id = avatarId, Amount = 1, Type = Type.Erole });
            player.SendRequest<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { Avatar = avatarId } });
        }
        test.Time.Advance(TimeSpan.FromDays(8));
        // The request for a new name also carries the avatar. It has to be accepted although that
        // avatar has expired, because the player already wears it.
        var renamed = player.SendRequest<CSRoleUpdate>(
            "login.role.update", new CSRoleUpdate { Role = new Role { Avatar = 300006, NickName = "小星" } });
        Assert.Equal("小星", renamed.Role.NickName);
        // Changing to the other expired avatar is a different matter and is still refused.
        Assert.Equal(
            "OBE-006",
            player.GetRequestError<CSRoleUpdate>("login.role.update", new CSRoleUpdate { Role = new Role { Avatar = 300005 } }));
    }

    /// <summary>The machine's clock may have been wrong for an evening, so avatars that seem to have expired must not be deleted.</summary>
    [Fact]
    public void Expired_avatar_is_not_deleted_by_the_next_purchase()
    {
        using var test = new TestServer();
        var player = test.Connect();
        var uid = player.LogIn("阿星").User.Uid;
        foreach (var avatarId in new[] { 300005, 300006 })
        {
            player.SendRequest<SCGoodsBuy>("room.goods.buy", new CSGoodsBuy { Id = avatarId, Amount = 1, Type = Type.Erole });
            // The first avatar is long past its week when the second one is bought, which is the
            // moment when a cleanup would delete it.
            test.Time.Advance(TimeSpan.FromDays(400));
            player = test.Connect();
            player.LogIn("阿星");
        }
        Assert.Equal([300005, 300006], test.Park.Find(uid)!.Account.User.DecorateAvatars.Select(owned => owned.Id));
    }
}
