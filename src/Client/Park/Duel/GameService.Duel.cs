/*
 * Turns duel actions into requests to the server and passes the server's duel pushes on to
 * DuelDataManager. A request's outcome comes back through succ or err, both of which may be left
 * out. Invitations are identified by their own ID, whereas the requests made during a duel carry
 * DuelDataManager's DuelGameID, read at the moment of the call, so it must be set before them.
 */
using DefProto;

namespace GameServer;

/// <summary>Sends the player's actions in duels to the server, and receives updates about all duels.</summary>
public sealed partial class GameService
{
    public void DuelInvite(long inviteeUid, Action<SCDuelInvite>? succ = null, Action<string, string>? err = null) =>
        Ask("room.duel.invite", new CSDuelInvite { InviteUid = inviteeUid }, succ, err);

    /// <summary>
    /// Both accepting and declining go through here; isAgree tells them apart.
    /// </summary>
    public void DuelInviteReply(long inviteID, bool isAgree, Action<SCDuelInviteReply>? succ = null, Action<string, string>? err = null) =>
        Ask("room.duel.inviteReply", new CSDuelInviteReply { Id = inviteID, IsAgree = isAgree }, succ, err);

    public void DuelInviteCancel(long inviteID, Action<SCDuelInviteCancel>? succ = null, Action<string, string>? err = null) =>
        Ask("room.duel.inviteCancel", new CSDuelInviteCancel { Id = inviteID }, succ, err);

    /// <param name="pos">Where the player will stand during the duel.</param>
    public void DuelReady(bool isReady, Vector3 pos, Action<SCDuelReady>? succ = null, Action<string, string>? err = null) =>
        Ask("room.duel.ready", new CSDuelReady
        {
            IsReady = isReady,
            GameId = DuelDataManager.Instance.DuelGameID,
            Position = pos,
        }, succ, err);

    /// <summary>
    /// The first string passed to err is an error code, which UIDuelPanel compares to detect a lack
    /// of energy.
    /// </summary>
    public void DuelAction(int skillID, Action<SCDuelAction>? succ = null, Action<string, string>? err = null) =>
        Ask("room.duel.action", new CSDuelAction { SkillId = skillID, GameId = DuelDataManager.Instance.DuelGameID }, succ, err);

    public void DuelSurrender(Action<SCDuelSurrender>? succ = null, Action<string, string>? err = null) =>
        Ask("room.duel.surrender", new CSDuelSurrender { GameId = DuelDataManager.Instance.DuelGameID }, succ, err);

    /// <summary>
    /// The same message also reports a cancelled invitation, with Cancel set.
    /// </summary>
    [Push("room.duel.invite_push")]
    private void OnDuelInvitePush(SCDuelInvitePush push) => DuelDataManager.Instance.OnSCDuelInvitePush(push);

    [Push("room.duel.invitereply_push")]
    private void OnDuelInviteReplyPush(SCDuelInviteReplyPush push) => DuelDataManager.Instance.OnSCDuelInviteeReplyPush(push);

    /// <summary>
    /// Pushes about other players' duels arrive here too; DuelDataManager compares GameId with
    /// DuelGameID to tell them apart.
    /// </summary>
    [Push("room.duel.state_push")]
    private void OnDuelStatePush(SCDuelStatePush push) => DuelDataManager.Instance.OnDuelStatePush(push);
}
