using DefProto;

namespace GameServer;

/// <summary>Server requests for the lucky bags that couples fill and send to each other.</summary>
public sealed partial class GameService
{
    private SentRequest? giftExchange;

    /// <summary>Whether the server still has to answer the player's request for other gifts.</summary>
    public bool IsExchangingGifts => IsPending(giftExchange);

    /// <summary>Reports to the server that the player and their partner are talking, which earns points for their lucky bags.</summary>
    public void CSBlindboxUpdateReq(Action<SCBlindboxUpdate>? succ, Action<string, string>? err = null) =>
        Ask("room.blindbox.update", new CSBlindboxUpdate(), succ, err);

    /// <param name="groupId">The index of the chosen gift, starting at 0.</param>
    public void CSBlindboxUseReq(int groupId, Action<SCBlindboxUse>? succ, Action<string, string>? err = null) =>
        Ask("room.blindbox.use", new CSBlindboxUse { GroupId = groupId }, succ, err);

    public void OnCSBlindBoxRefresh(Action<SCBlindboxRefresh>? succ = null, Action<string, string>? err = null) =>
        giftExchange = Ask("room.blindbox.refresh", new CSBlindboxRefresh(), succ, err);

    [Push("room.blindbox.state")]
    private void OnSCBlindboxState(SCBlindboxState push) => BlindBoxDataManager.Instance.SetBlindboxState(push);
}
