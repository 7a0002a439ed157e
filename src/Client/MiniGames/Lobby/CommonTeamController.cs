/*
 * Takes team updates, invitations and replies without acting on them, since each body here is
 * empty. A null update is accepted too.
 */
namespace Client;

/// <summary>Teams that form anywhere in the park.</summary>
public sealed partial class CommonTeamController : Singleton<CommonTeamController>, IOnClear
{
    public void Init() { }

    public void UpdateTeamInfo(DefProto.SCGameTeamInfoPush? push) { }

    public void OnInvitePush(DefProto.SCGameTeamInvitePush push) { }

    public void OnInviteReplyPush(DefProto.SCGameTeamReplyPush push) { }

    public void OnClear() { }
}
