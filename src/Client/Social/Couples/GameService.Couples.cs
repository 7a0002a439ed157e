using DefProto;
using Couple = DefProto.Player.Types.Couple;

namespace GameServer;

/// <summary>Server requests about couples, for example to find a player's partner.</summary>
public sealed partial class GameService
{
    /// <param name="succ">Receives the player's partner. The uid is 0 if they have none.</param>
    public void GetCPInfo(long uid, Action<Couple?>? succ, Action<string, string>? err = null) =>
        Ask<SCPlayerCoupleInfo>("room.couple.info", new CSPlayerCoupleInfo { Uid = uid }, reply => succ?.Invoke(reply.PlayerCouple), err);

    /// <param name="payerUid">The player who pays for the ceremony, or 0 if that isn't decided yet.</param>
    public void GetCoupleDetailInfo(long targetUid, long payerUid, Action<SCCoupleLevelDetail>? succ, Action<string, string>? err = null) =>
        Ask("room.couple.detail", new CSCoupleLevelDetail { TargetUid = targetUid, PayerUid = payerUid }, succ, err);

    public void GetRandomSwear(Action<SCCoupleRandomSwear>? succ, Action<string, string>? err = null) =>
        Ask("room.couple.randomSwear", new CSCoupleRandomSwear(), succ, err);

    public void BecomeCouple(
        long targetUid, long payerUid, string swear, Action<SCBecomeCouple>? succ = null, Action<string, string>? err = null) =>
        Ask("room.couple.become", new CSBecomeCouple { TargetUid = targetUid, PayerUid = payerUid, MySwear = swear }, succ, err);

    public void DismissCouple(Action<string, string> err) => Ask<SCCoupleDismiss>("host.couple.dismiss", new CSCoupleDismiss(), null, err);

    /// <summary>Invites the player's partner to the scene that the player is in.</summary>
    public void CSCoupleInviteReq(Action<SCCoupleInvite>? succ, Action<string, string>? err = null) =>
        Ask("game.fennik.invite", new CSCoupleInvite(), succ, err);

    [Push("room.couple.become_push")]
    private void OnBecomeCouplePush(SCCouplePush push) => ParkDataManager.Instance.OnBecomeCouplePush(push);
}
