/*
 * Checks the wedding ceremony and the gifts between partners. A ceremony starts with a facility
 * request, which a human partner has to accept, then takes a vow from each human player and ends
 * with a single push that carries the result. The tests prepare money, couples and gifts directly
 * in the accounts through Park.Invoke, then send the requests a client would send and run the
 * server for a moment, so that its pushes are there before they are checked.
 */
using DefProto;
using State = DefProto.SCCouplePush.Types.State;

namespace Server.Tests;

public class CoupleTests
{
    private const int WeddingPlaceId = 15001;

    /// <param name="freeAtVow">How many residents are without a partner when the vows are written. Others may have been quicker.</param>
    /// <param name="expected">The result of the ceremony, or null if it can't begin.</param>
    [Theory]
    [InlineData(9, 9, false, State.Success)]
    [InlineData(9, 8, false, State.Failed)]
    [InlineData(8, 8, false, null)]
    [InlineData(8, 8, true, State.Success)]
    public void Strangers_leave_some_residents_for_the_owner(int freeAtStart, int freeAtVow, bool isOwner, State? expected)
    {
        using var test = new TestServer(residents: 12);
        var player = test.Connect(isOwner, isOwner ? null : "school");
        var uid = player.LogIn("甲").User.Uid;
        player.JoinScene();
        // With this much gold, the number of free residents decides the result and not the price.
        test.Park.Invoke(
            () => test.Park.Accounts.Change(test.Park.Find(uid)!.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, 5000)));
        test.Run(1);
        // The list is fixed here, so that residents[0], the chosen partner, and the residents
        // married off later are taken from the same order.
        var residents = test.Park.Get<Residents>().All.Where(resident => resident.Scene?.Type == "park").ToList();
        var results = player.RecordPushes<SCCouplePush>("room.couple.become_push");
        MarryResidents(freeAtStart);
        var start = new CSFacilityStart { Type = FacilityType.TbecomeCouple, Id = WeddingPlaceId, InviteUid = residents[0].Uid };
        if (expected is null)
        {
            // With 8 free residents, a player who is not the owner is turned away before the
            // ceremony, while the owner may begin.
            Assert.Equal("OBE-071", player.GetRequestError<SCFacilityStart>("room.facility.start", start));
            return;
        }
        player.SendRequest<SCFacilityStart>("room.facility.start", start);
        test.Run(5);
        // In the row with 9 and 8, one more resident is taken during the ceremony. The start was
        // allowed, so the limit has to be checked again for the result to be Failed.
        MarryResidents(freeAtVow);
        player.SendRequest<SCBecomeCouple>("room.couple.become", new CSBecomeCouple { TargetUid = residents[0].Uid, MySwear = "一" });
        test.Run(12);
        Assert.Equal(expected, Assert.Single(results).State);

        // Gives a partner to each resident after the first ones that remain free. With 12 in the
        // list and 8 remaining, the last four are taken. A second call with a smaller number just
        // adds to them, and residents[0] stays free for any number above zero.
        void MarryResidents(int remaining) => test.Park.Invoke(() =>
        {
            foreach (var taken in residents.Skip(remaining))
                test.Park.Accounts.Save(taken.Uid, "couple", new DefProto.Player.Types.Couple { Uid = 999 });
        });
    }

    /// <param name="expected">
    /// The result of the ceremony, or null if the first player blocks the other one after writing their vow.
    /// </param>
    [Theory]
    [InlineData(5000, State.Success)]
    [InlineData(0, State.Failed)]
    [InlineData(5000, null)]
    public void Players_become_a_couple_only_when_both_agree_and_one_can_pay(int coins, State? expected)
    {
        using var test = new TestServer();
        var (first, second) = (test.Connect(), test.Connect());
        var (uid, secondUid) = (first.LogIn("阿星").User.Uid, second.LogIn("小屿").User.Uid);
        first.JoinScene();
        second.JoinScene();
        var account = test.Park.Find(uid)!.Account;
        test.Park.Invoke(() => test.Park.Accounts.Change(account, user => user.AddMoney(Money.Types.Type.GoldCoin, coins)));
        var results = second.RecordPushes<SCCouplePush>("room.couple.become_push");
        var rides = second.RecordPushes<SCFacilityStatePush>("room.facility.state_push");
        var frames = second.RecordPushes<SCSceneUpdate>("room.scene.update");

        first.SendRequest<SCFacilityStart>(
            "room.facility.start",
            new CSFacilityStart { Type = FacilityType.TbecomeCouple, Id = WeddingPlaceId, InviteUid = secondUid, PayerUid = uid });
        second.SendRequest<SCFacilityReply>(
            "room.facility.reply",
            new CSFacilityReply { Type = FacilityType.TbecomeCouple, Id = WeddingPlaceId, InviterUid = uid, IsAgree = true });
        test.Run(0.1);
        Assert.Equal(uid, Assert.Single(rides, ride => ride.BecomeCouple is not null).BecomeCouple.PayUid);
        // The price has to be read now, because this request is refused once the two are a couple.
        var price = first.SendRequest<SCCoupleLevelDetail>("room.couple.detail", new CSCoupleLevelDetail { TargetUid = secondUid }).Price;

        first.SendRequest<SCBecomeCouple>(
            "room.couple.become", new CSBecomeCouple { TargetUid = secondUid, PayerUid = uid, MySwear = "一" });
        // The same player writes a vow twice. The second one must not count as the partner's
        // consent, so there is still no result afterwards.
        first.SendRequest<SCBecomeCouple>(
            "room.couple.become", new CSBecomeCouple { TargetUid = secondUid, PayerUid = uid, MySwear = "一" });
        test.Run(0.1);
        Assert.Empty(results);
        if (expected is null)
        {
            // Blocking the partner between the two vows makes the second vow fail, so the ceremony
            // can't be completed against the first player's will.
            first.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = secondUid });
            Assert.Equal("OBE-070", second.GetRequestError<SCBecomeCouple>(
                "room.couple.become", new CSBecomeCouple { TargetUid = uid, PayerUid = uid, MySwear = "二" }));
            return;
        }
        second.SendRequest<SCBecomeCouple>("room.couple.become", new CSBecomeCouple { TargetUid = uid, PayerUid = uid, MySwear = "二" });
        test.Run(0.2);
        var result = Assert.Single(results);
        Assert.Equal(expected, result.State);

        var isCouple = expected == State.Success;
        Assert.Equal(isCouple ? ["一", "二"] : [], result.Infos.Select(info => info.SwearWords));
        // An account starts with 500 gold. Without extra coins that is not enough, and the failed
        // ceremony must leave all of it in place.
        Assert.Equal(500 + coins - (isCouple ? price : 0), account.Gold);
        // Others in the scene learn of the wedding through a scene event, which must be missing
        // when it fails.
        Assert.Equal(isCouple, frames.Any(frame => frame.Frame.Events.Any(sceneEvent => sceneEvent.BecomeCoupleParam is not null)));
        Assert.Equal(
            isCouple ? "阿星" : "",
            first.SendRequest<SCPlayerCoupleInfo>("room.couple.info", new CSPlayerCoupleInfo { Uid = secondUid }).PlayerCouple.NickName);
        if (isCouple)
        {
            Assert.Equal(
                "OBE-071", first.GetRequestError<SCCoupleLevelDetail>(
                    "room.couple.detail", new CSCoupleLevelDetail { TargetUid = secondUid }));
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Gift_reaches_the_partner_when_the_players_are_not_friends(bool isInLobby)
    {
        using var test = new TestServer();
        var (first, second) = (test.Connect(), test.Connect());
        var (uid, partnerUid) = (first.LogIn("阿星").User.Uid, second.LogIn("小屿").User.Uid);
        // The gift is put straight into the giver's account, with no friend request between the
        // two players. Its Id of 7 is what the request below refers to.
        test.Park.Invoke(
            () =>
                test.Park.Accounts.Save(
                    uid, "partner gifts", new List<PartnerGift> { new() { Id = 7, Target = partnerUid, Gift = 100002, Count = 2 } }));
        // The giver is in the lobby in both cases. When the partner has not joined it, being
        // logged in must be enough to receive the gift.
        foreach (var player in isInLobby ? [first, second] : new[] { first })
            player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10001 });
        var messages = second.RecordPushes<ImMessage>("im.message.coming");
        first.SendRequest<SCFennikSendGift>("user.fennik.sendGift", new CSFennikSendGift { RecordId = { 7 }, TargetUid = partnerUid });
        test.Run(0.1);
        // The single message stands for both gifts, as its number shows, rather than one message
        // per gift.
        Assert.Equal(2, Assert.Single(messages).GiftNum);
        Assert.Equal("阿星", Assert.Single(second.SendRequest<ImSessions>("im.session.list", new ImFetchSessions()).Sessions).Account);
    }
}
