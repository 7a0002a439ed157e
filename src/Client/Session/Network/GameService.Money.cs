/*
 * Sends requests about money and items, and passes the server's replies on to callbacks. The
 * purchase methods go through Buy, which holds back a request while an equal one is unanswered,
 * and they store the new balance before they call succ. The other requests go straight to Ask and
 * may be repeated freely. For balance refreshes, the startup type decides which of two routes is
 * used.
 */
using DefProto;
using Google.Protobuf;

namespace GameServer;

/// <summary>Requests to the server about coins, purchases and props.</summary>
public sealed partial class GameService
{
    /// <summary>
    /// Purchases that were sent, with the handle that tells whether an answer is pending. Finished
    /// ones stay in the list until the next call of Buy.
    /// </summary>
    private readonly List<(IMessage What, SentRequest? Asked)> purchases = [];

    public void FetchRechargeInfo(string biz, string platform, Action<SCRechargeInfo>? succ) =>
        Ask("login.recharge.info", new CSRechargeInfo { Biz = biz, Platform = platform }, succ);

    /// <summary>Makes the server read the player's balance again, for example after a payment.</summary>
    public void RefreshAllMoney(int itemID, int rmb, int coin, string source, long _uuid, Action? succ = null)
    {
        // Only a normal start uses the room route. A start in a game room takes the user route,
        // with the same values.
        if (HostAppInfo.Instance.CurrentStartupType == StartupType.Normal) RefreshMoney(itemID, rmb, coin, source, _uuid, succ);
        else UserRefreshMoney(itemID, rmb, coin, source, _uuid, succ);
    }

    public void RefreshMoney(int itemID, int rmb, int coin, string source, long _uuid, Action? succ = null) =>
        Ask<SCRefreshMoney>(
            "room.user.refreshmoney",
            new CSRefreshMoney { Id = itemID, Money = rmb, GoldAmount = coin, AtPlace = source, Uuid = _uuid },
            _ => succ?.Invoke());

    public void UserRefreshMoney(int itemID, int rmb, int coin, string source, long _uuid, Action? succ = null) =>
        Ask<SCUserRefreshMoney>(
            "user.user.refreshmoney",
            new CSUserRefreshMoney { Id = itemID, Money = rmb, GoldAmount = coin, AtPlace = source, Uuid = _uuid },
            _ => succ?.Invoke());

    public void GoodsBuy(int itemID, int count, DefProto.Type itemType, Action<string>? succ) =>
        Buy<SCGoodsBuy>("room.goods.buy", new CSGoodsBuy { Id = itemID, Type = itemType, Amount = count }, reply =>
        {
            // The balance is updated first, so that succ already sees the new amounts.
            DataManager.Instance.UpdateMoney(reply.GoldCoin, reply.GiftCoin);
            succ?.Invoke(reply.RelationId);
        });

    public void GoodsBuyAndUse(
        int itemID, int count, long targetUid, DefProto.Type itemType, Action<string>? succ, Action<string, string>? err = null) =>
        Buy<SCGoodsBuyAndUse>(
            "room.goods.use", new CSGoodsBuyAndUse { Id = itemID, Type = itemType, Amount = count, TargetPlayerId = targetUid }, reply =>
            {
                DataManager.Instance.UpdateMoney(reply.GoldCoin, reply.GiftCoin);
                succ?.Invoke(reply.RelationId);
            }, err);

    /// <summary>
    /// Unlike GoodsBuy, this also sends the mini-game and its room, and uses a user route.
    /// </summary>
    public void UserGoodsBuy(
        int itemID, int count, DefProto.Type itemType, long gameId, string gameRoomId, long targetUid,
        Action<string>? succ, Action<string, string>? err = null)
    {
        var message = new CSUserGoodsBuy
        {
            Id = itemID, Type = itemType, TargetUid = targetUid, Amount = count, GameType = (HouseGame.Types.Type)gameId,
            RoomId = gameRoomId
        };
        Buy<SCUserGoodsBuy>("user.goods.buy", message, reply =>
        {
            DataManager.Instance.UpdateMoney(reply.GoldCoin, reply.GiftCoin);
            succ?.Invoke(reply.RelationId);
        }, err);
    }

    public void PropsUse(int itemID, int count, long targetUid, Action? succ, Action<string, string>? err = null) =>
        Ask<SCPropsUse>(
            "room.props.use", new CSPropsUse { Id = itemID, Amount = count, TargetPlayerId = targetUid }, _ => succ?.Invoke(), err);

    /// <summary>Buys something, unless the same purchase is still waiting for the server's answer.</summary>
    private void Buy<TReply>(string route, IMessage request, Action<TReply> succ, Action<string, string>? err = null)
        where TReply : IMessage<TReply>, new()
    {
        // Answered purchases must be removed first, or buying the same thing a second time would
        // be blocked for good.
        purchases.RemoveAll(purchase => !IsPending(purchase.Asked));
        // Protobuf messages are compared by type and content, not by reference. Asking for one
        // piece of item 5 twice in quick succession sends only the first request, but asking for
        // two pieces the second time sends both. A blocked purchase only shows the hint, and calls
        // neither succ nor err.
        if (purchases.Exists(purchase => purchase.What.Equals(request))) Util.ShowFlyText("刚才那份还在路上，等一下就好");
        else purchases.Add((request, Ask(route, request, succ, err)));
    }
}
