/*
 * Mirrors the server's group and match state and answers questions about the teams.
 * OnGroupInfoPush replaces the stored group, OnMatchStateUpdate follows the search for opponents,
 * and OnGroupRemovePush and OnClear clear the group. GroupTeams holds only ids, and the members
 * come from CommonTeamController. A team's own push must therefore be applied before the group
 * push for SelfTeam to be found there. Init must run before match states can arrive, because it
 * subscribes to them.
 */
using DefProto;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;
using MatchState = DefProto.Match.Types.State;
using TeamMate = DefProto.GameTeam.Types.TeamMate;

namespace Client;

/// <summary>The player's match group, as last reported by the server. It has two rival teams, or one that looks for opponents.</summary>
public sealed partial class MatchGroupController : Singleton<MatchGroupController>, IOnClear, IStartsWithWorld
{
    /// <summary>The game that the group wants to play, or Unknown if the player is in no group.</summary>
    public GameType CurrentType { get; set; }

    /// <summary>Whether the player has returned to this group after losing the connection.</summary>
    public bool IsOfflineRestore { get; set; }

    public long CurrentGroupID { get; set; }

    public long GroupOwnerUid { get; set; }

    public List<long> GroupTeams { get; } = [];

    public CommonTeam? SelfTeam { get; set; }

    public long SelfTeamID { get; set; }

    public GroupState CurrentGroupState { get; set; }

    public MatchState CurrentMatchState { get; set; }

    public MatchState LastMatchState { get; set; }

    public long MatchingStartTime { get; set; }

    /// <summary>Whether the player's group has confirmed the match that was found.</summary>
    public bool IsMatchedReady { get; set; }

    public long ReadyCancelTimestamp { get; set; }

    /// <summary>
    /// A group counts as present exactly while its type is set, so ClearCurrentGroup has to reset
    /// CurrentType.
    /// </summary>
    public bool CurrentHasGroup => CurrentType != GameType.Unknown;

    public bool IsGroupOwner => GroupOwnerUid == DataManager.Instance.uid;

    /// <summary>
    /// Looks the teams up anew on each use and skips ids that CommonTeamController doesn't know.
    /// </summary>
    private IEnumerable<CommonTeam> KnownTeams => GroupTeams.Select(CommonTeamController.Instance.GetTeamByTeamID).OfType<CommonTeam>();

    public void Init() => EventDispatcher.Instance.AddListener<SCMatchStatePush>(EventType.MatchStateUpdate, OnMatchStateUpdate);

    public void OnClear()
    {
        ClearCurrentGroup();
        // ClearCurrentGroup leaves this id alone, so it is reset here.
        SelfTeamID = 0;
    }

    public void CreateNewGroup(GameType matchType, Action<SCGroupNew>? success, Action<string, string>? error) =>
        GameService.Instance.CreateNewGroup(matchType, success, error);

    public void OnGroupInfoPush(SCGroupPush? push)
    {
        // A repeated push for the same group is ignored, so it can't reset a search in progress.
        if (push is null || push.GroupId == CurrentGroupID) return;
        // Clear first, so that team ids and match state of the old group don't mix with the new
        // one.
        ClearCurrentGroup();
        CurrentType = push.Type;
        CurrentGroupID = push.GroupId;
        GroupOwnerUid = push.OwnerUid;
        CurrentGroupState = push.State;
        foreach (var id in push.TeamId)
        {
            GroupTeams.Add(id);
            if (CommonTeamController.Instance.GetTeamByTeamID(id) is { } team && team.HasMember(DataManager.Instance.uid))
                (SelfTeam, SelfTeamID) = (team, id);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.GroupInfoPush, push);
    }

    public void OnGroupRemovePush(SCGroupRemovePush push)
    {
        if (push.GroupId != CurrentGroupID) return;
        // Listeners run before the clearing, so they can still read the group.
        EventDispatcher.Instance.DispatchEvent(EventType.GroupDeletePush, push);
        CloseAllOpenedMatchView();
        ClearCurrentGroup();
    }

    public void ClearCurrentGroup()
    {
        CurrentType = GameType.Unknown;
        CurrentGroupID = 0;
        CurrentGroupState = GroupState.Sidle;
        IsOfflineRestore = false;
        SelfTeam = null;
        CurrentMatchState = LastMatchState = MatchState.Normal;
        IsMatchedReady = false;
        ReadyCancelTimestamp = 0;
        // The teams are forgotten too. This needs the ids, so it comes before the list is emptied.
        foreach (var id in GroupTeams) CommonTeamController.Instance.ClearTeam(id);
        GroupTeams.Clear();
    }

    /// <summary>
    /// Searches the group's teams in order, a rival team included, and returns null if no known
    /// team has the player.
    /// </summary>
    public TeamMate? GetTeamMate(long playerUid) =>
        KnownTeams.Select(team => team.FindMember(playerUid)).FirstOrDefault(mate => mate is not null);

    public bool PlayerInGroup(long playerUid) => GetTeamMate(playerUid) is not null;

    /// <summary>Returns the uid of the player's teammate, or 0 if there is none.</summary>
    public long GetOtherPlayerId() => SelfTeam?.PlayerIDs.FirstOrDefault(uid => uid != DataManager.Instance.uid) ?? 0;

    /// <summary>Returns the player's teammate, or null if they aren't in the scene.</summary>
    public Player? FindTeammate() => GameManager.Instance.GetPlayer(GetOtherPlayerId());

    /// <summary>
    /// Counts a player as online if GameManager can find them. Without a team the result is true.
    /// </summary>
    public bool AllSelfTeamMateOnline() =>
        SelfTeam is not { } team || team.PlayerIDs.TrueForAll(uid => GameManager.Instance.GetPlayer(uid) is not null);

    private void OnMatchStateUpdate(SCMatchStatePush push)
    {
        LastMatchState = CurrentMatchState;
        // Each push resets this, and in this method only the Matched state can set it again.
        IsMatchedReady = false;
        CurrentMatchState = push.State;
        switch (push.State)
        {
            case MatchState.Cancel:
                // Only the owner has search buttons; a member's panel keeps its exit button.
                if (IsGroupOwner) ShowPanelButton(UIMatchModel.ShowBtnEnum.StartMatchBtn);
                break;
            case MatchState.Matched:
                IsMatchedReady = push.IsReady;
                ReadyCancelTimestamp = push.CancelTimestamp;
                // If the panel is closed, CreateParkourGroupView asks when it opens.
                if (uiMatchModel.IsAlive()) AskToConfirmMatch();
                break;
            case MatchState.Matching:
                MatchingStartTime = push.MatchingTimestamp;
                if (IsGroupOwner) ShowPanelButton(UIMatchModel.ShowBtnEnum.CancelMatchBtn);
                else Util.ShowFlyText("房主开始进行匹配");
                break;
        }
    }

    private static void ShowPanelButton(UIMatchModel.ShowBtnEnum button) =>
        EventDispatcher.Instance.DispatchEvent(EventType.MatchModelShowBtnEnum, button);
}
