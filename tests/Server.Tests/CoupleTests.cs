using DefProto;
using State = DefProto.SCCouplePush.Types.State;

namespace Server.Tests;

public class CoupleTests
{
    private const int Place = 15001;

    [Theory]
    [InlineData(5000, State.Success)]
    [InlineData(0, State.Failed)]
    public void Two_who_vow_become_a_couple_once_one_of_them_has_paid(int coins, State expected)
    {
        using var test = new TestServer();
        var (first, second) = (test.Connect(), test.Connect());
        var (uid, other) = (first.Enter("阿星").User.Uid, second.Enter("小屿").User.Uid);
        first.Join();
        second.Join();
        var account = test.Park.Find(uid)!.Account;
        test.Park.Invoke(() => test.Park.Accounts.Change(account, user => user.AddMoney(Money.Types.Type.GoldCoin, coins)));
        var results = second.Hear<SCCouplePush>("room.couple.become_push");
        var rides = second.Hear<SCFacilityStatePush>("room.facility.state_push");
        var frames = second.Hear<SCSceneUpdate>("room.scene.update");

        first.Ask<SCFacilityStart>(
            "room.facility.start",
            new CSFacilityStart { Type = FacilityType.TbecomeCouple, Id = Place, InviteUid = other, PayerUid = uid });
        second.Ask<SCFacilityReply>(
            "room.facility.reply", new CSFacilityReply { Type = FacilityType.TbecomeCouple, Id = Place, InviterUid = uid, IsAgree = true });
        test.Run(0.1);
        Assert.Equal(uid, Assert.Single(rides, ride => ride.BecomeCouple is not null).BecomeCouple.PayUid);
        var price = first.Ask<SCCoupleLevelDetail>("room.couple.detail", new CSCoupleLevelDetail { TargetUid = other }).Price;

        first.Ask<SCBecomeCouple>("room.couple.become", new CSBecomeCouple { TargetUid = other, PayerUid = uid, MySwear = "一" });
        first.Ask<SCBecomeCouple>("room.couple.become", new CSBecomeCouple { TargetUid = other, PayerUid = uid, MySwear = "一" });
        test.Run(0.1);
        Assert.Empty(results);
        second.Ask<SCBecomeCouple>("room.couple.become", new CSBecomeCouple { TargetUid = uid, PayerUid = uid, MySwear = "二" });
        test.Run(0.2);
        var result = Assert.Single(results);
        Assert.Equal(expected, result.State);

        var isCouple = expected == State.Success;
        Assert.Equal(isCouple ? ["一", "二"] : [], result.Infos.Select(info => info.SwearWords));
        Assert.Equal(500 + coins - (isCouple ? price : 0), account.Gold);
        Assert.Equal(isCouple, frames.Any(frame => frame.Frame.Events.Any(what => what.BecomeCoupleParam is not null)));
        Assert.Equal(
            isCouple ? "阿星" : "",
            first.Ask<SCPlayerCoupleInfo>("room.couple.info", new CSPlayerCoupleInfo { Uid = other }).PlayerCouple.NickName);
        if (isCouple)
        {
            Assert.Equal(
                "OBE-071", first.Refused<SCCoupleLevelDetail>("room.couple.detail", new CSCoupleLevelDetail { TargetUid = other }));
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_present_for_the_partner_arrives_though_the_two_were_no_friends(bool isInLobby)
    {
        using var test = new TestServer();
        var (first, second) = (test.Connect(), test.Connect());
        var (uid, other) = (first.Enter("阿星").User.Uid, second.Enter("小屿").User.Uid);
        test.Park.Invoke(
            () =>
                test.Park.Accounts.Save(
                    uid, "partner gifts", new List<PartnerGift> { new() { Id = 7, Target = other, Gift = 100002, Count = 2 } }));
        foreach (var player in isInLobby ? [first, second] : new[] { first })
            player.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10001 });
        var letters = second.Hear<ImMessage>("im.message.coming");
        first.Ask<SCFennikSendGift>("user.fennik.sendGift", new CSFennikSendGift { RecordId = { 7 }, TargetUid = other });
        test.Run(0.1);
        Assert.Equal(2, Assert.Single(letters).GiftNum);
        Assert.Equal("阿星", Assert.Single(second.Ask<ImSessions>("im.session.list", new ImFetchSessions()).Sessions).Account);
    }
}
