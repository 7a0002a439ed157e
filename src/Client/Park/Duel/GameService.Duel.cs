using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.duel.invite_push")]
    private void OnDuelInvitePush(SCDuelInvitePush push) => DuelDataManager.Instance.OnSCDuelInvitePush(push);

    [Push("room.duel.invitereply_push")]
    private void OnDuelInviteReplyPush(SCDuelInviteReplyPush push) => DuelDataManager.Instance.OnSCDuelInviteeReplyPush(push);

    [Push("room.duel.state_push")]
    private void OnDuelStatePush(SCDuelStatePush push) => DuelDataManager.Instance.OnDuelStatePush(push);
}
