/*
 * Keeps the known teams in a list and turns server pushes into changes of it. UpdateTeamInfo finds
 * or creates the team and lets it apply the push, and the lookups by team or player read the same
 * list. Invitations arrive in OnInvitePush, which declines them, leaves them to an open window or
 * queues them until the player is free. Show then opens the window.
 */
using DefProto;
using TeamMate = DefProto.GameTeam.Types.TeamMate;

namespace Client;

/// <summary>Stores the teams that the server has reported, and shows invitations to join a team.</summary>
public sealed class CommonTeamController : Singleton<CommonTeamController>, IOnClear, IStartsWithWorld
{
    private const float HintTime = 3;

    private readonly List<CommonTeam> Teams = [];
    private CommonTeamInviteeController? commonTeamInviteeController;

    /// <summary>The server time at which a team was last updated, in milliseconds.</summary>
    public long UpdateTeamDataStamp { get; private set; }

    public SCGameTeamInfoPush? LastPushTeamInfo { get; private set; }

    public void Init() { }

    public void UpdateTeamInfo(SCGameTeamInfoPush? push)
    {
        if (push is null) return;
        var team = GetTeamByTeamID(push.TeamId) ?? new CommonTeam(push.TeamId);
        // Register before the update, because a push that dismisses the team removes it from the
        // list, and listeners of the update event look the team up by its id.
        RegisterTeam(team);
        UpdateTeamDataStamp = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        LastPushTeamInfo = push;
        team.UpdateTeamDate(push);
    }

    /// <summary>
    /// Takes new invitations and ended ones. An ended one is removed from the waiting questions and
    /// from the open window, since it can be in either.
    /// </summary>
    public void OnInvitePush(SCGameTeamInvitePush push)
    {
        if (push.IsOver)
        {
            GameManager.Instance.RemoveEndedInvitation<SCGameTeamInvitePush>(
                asked => asked.TeamId == push.TeamId && asked.InviterId == push.InviterId, push.InviterId);
            if (commonTeamInviteeController.IsAlive()) commonTeamInviteeController.OnOver(push);
            return;
        }
        // An open window listens to this event and adds the invitation itself, so nothing is
        // queued below while one is open.
        EventDispatcher.Instance.DispatchEvent(EventType.CommonTeamInvite, push);
        if (MatchGroupController.Instance.CurrentHasGroup) GameService.Instance.CommonTeamInviteReply(push.TeamId, push.InviterId, false);
        else if (commonTeamInviteeController is not { IsAlive: true, m_IsClose: false })
            GameManager.Instance.AskWhenFree(push, () => Show(push), asker: push.InviterId);
    }

    private void Show(SCGameTeamInvitePush invitation)
    {
        // The player may have joined a group while the question waited, so check again.
        if (MatchGroupController.Instance.CurrentHasGroup)
            GameService.Instance.CommonTeamInviteReply(invitation.TeamId, invitation.InviterId, false);
        else
        {
            UIManager.Instance.OpenPopWindow(
                UIDef.UICommonTeamInvitee, window => commonTeamInviteeController = window as CommonTeamInviteeController, invitation);
        }
        // Add all other waiting invitations to the list, or decline them if the player is already in a group.
        foreach (var other in GameManager.Instance.RemoveQuestions<SCGameTeamInvitePush>(_ => true)) OnInvitePush(other);
    }

    public void OnInviteReplyPush(SCGameTeamReplyPush push)
    {
        EventDispatcher.Instance.DispatchEvent(EventType.CommonTeamInviteReply, push);
        if (push.IsAgree) return;
        var name = GameManager.Instance.GetPlayer(push.InviteeId)?.playerData.nick_name ?? "对方";
        Util.ShowFlyText(name + (push.Cancel == GameTeam.Types.CancelType.Ctmanual ? "拒绝了你的邀请" : "没有接受你的邀请"), HintTime);
    }

    public void RegisterTeam(CommonTeam team)
    {
        if (!Teams.Contains(team)) Teams.Add(team);
    }

    public void UnregisterTeam(CommonTeam team) => Teams.Remove(team);

    public void ClearTeam(long teamID)
    {
        if (GetTeamByTeamID(teamID) is { } team) UnregisterTeam(team);
    }

    public CommonTeam? GetTeamByTeamID(long teamID) => Teams.Find(team => team.TeamID == teamID);

    public CommonTeam? GetTeamByPlayer(long playerUid) => Teams.Find(team => team.HasMember(playerUid));

    public TeamMate? TryGetTeamMemberInfo(long playerUid) => GetTeamByPlayer(playerUid)?.FindMember(playerUid);

    public void OnClear() { }
}
