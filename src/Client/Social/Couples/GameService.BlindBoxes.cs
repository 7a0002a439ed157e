using DefProto;

namespace GameServer;

/// <summary>The lucky bags of a couple.</summary>
public sealed partial class GameService
{
    private Question? exchange;

    /// <summary>Other gifts to choose from are on their way.</summary>
    public bool IsExchangingGifts => IsDue(exchange);

    /// <summary>Tells that the player and their partner talk with each other.</summary>
    public void CSBlindboxUpdateReq(Action<SCBlindboxUpdate>? succ, Action<string, string>? err = null) =>
        Ask("room.blindbox.update", new CSBlindboxUpdate(), succ, err);

    /// <param name="groupId">The number of the chosen gift, from 0.</param>
    public void CSBlindboxUseReq(int groupId, Action<SCBlindboxUse>? succ, Action<string, string>? err = null) =>
        Ask("room.blindbox.use", new CSBlindboxUse { GroupId = groupId }, succ, err);

    public void OnCSBlindBoxRefresh(Action<SCBlindboxRefresh>? succ = null, Action<string, string>? err = null) =>
        exchange = Ask("room.blindbox.refresh", new CSBlindboxRefresh(), succ, err);

    [Push("room.blindbox.state")]
    private void OnSCBlindboxState(SCBlindboxState push) => BlindBoxDataManager.Instance.SetBlindboxState(push);
}
