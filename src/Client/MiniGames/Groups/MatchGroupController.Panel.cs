/*
 * Opens the group panel and supplies the actions behind its buttons. CreateParkourGroupView builds
 * one entry per team and opens the window, and the buttons then send requests through GameService.
 * Changes of the search come back as match state pushes, which OnMatchStateUpdate turns into a new
 * button or a confirmation window. Leaving or removing the group during a search first passes
 * through ConfirmDuringSearch.
 */
using DefProto;
using GameType = DefProto.Game.Types.Type;
using MatchState = DefProto.Match.Types.State;
using SecondaryItemData = Client.UIMsgSecondaryBtnItem.SecondaryItemData;

namespace Client;

/// <summary>The panel of a match group, in which players invite teammates and look for opponents.</summary>
public sealed partial class MatchGroupController
{
    /// <summary>
    /// Players needed in each team before a match can start, and also the limit for invitations.
    /// </summary>
    private const int TeamSize = 2;

    private UIMatchModel? uiMatchModel;

    public void CloseAllOpenedMatchView()
    {
        // Ends the task that CreateParkourGroupView began, even if the window is already gone.
        GameManager.Instance.EndTask(this);
        if (uiMatchModel.IsAlive()) uiMatchModel.Close();
        uiMatchModel = null;
    }

    public void CreateParkourGroupView()
    {
        if (!CurrentHasGroup) return;
        GameManager.Instance.BeginTask(this);
        var panel = new UIMatchModel.UIMatchModelData { TroopNum = GroupTeams.Count, CloseAction = OnPanelClosed };
        if (CurrentType is GameType.ParkourLocal or GameType.ParkourFree) AddButtons(panel);
        // Sorting by id keeps a team's number the same each time the panel opens, whatever order
        // the ids were pushed in.
        GroupTeams.Sort();
        foreach (var (index, id) in GroupTeams.Index())
        {
            var team = CommonTeamController.Instance.GetTeamByTeamID(id);
            // The panel still opens for an unknown team, with free places only. They fill when a
            // CommonTeamUpdate event for that team arrives.
            if (team is null) ReportMissingTeam(id);
            panel.troopDataList.Add(new MatchGameTroopItem.MatchGameTroopItemData
            {
                TitleInfo = $"队伍{index + 1}",
                InviteAction = () => InvitePlayerJoinTeam(id),
                PlayerNum = TeamSize,
                TeamID = id,
                PlayerList = team?.PlayerIDs ?? [],
            });
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourMatchModel, window => uiMatchModel = window as UIMatchModel, panel);
        // A match may have been found while the panel was closed, so ask the player to confirm it now.
        if (CurrentMatchState == MatchState.Matched) AskToConfirmMatch();
    }

    /// <summary>
    /// The request has no callbacks; the button changes when the push with the Matching state
    /// arrives.
    /// </summary>
    public void StartMatch()
    {
        if (CheckTeamsAreFull()) GameService.Instance.BeginMatch(CurrentType);
    }

    public void Parkour_StartLocalGame()
    {
        if (CheckTeamsAreFull()) GameService.Instance.MatchReady(CurrentType);
    }

    public void CancelMatch() => GameService.Instance.MatchCancel(CurrentType);

    /// <summary>
    /// The panel closes and the group is cleared only in the success callback, so a failed request
    /// leaves both as they are.
    /// </summary>
    public void ExitRoom() => ConfirmDuringSearch("当前房间正在进行匹配，是否退出该队伍?", "退出", () => GameService.Instance.CommonTeamExit(_ =>
    {
        CloseAllOpenedMatchView();
        ClearCurrentGroup();
    }));

    public void DeleteNewGroup(Action<SCGroupRemove>? success = null, Action<string, string>? error = null) =>
        ConfirmDuringSearch("关闭面板会取消匹配，是否继续", "继续", () => GameService.Instance.RemoveGroup(success, error));

    /// <summary>
    /// Offers the players of the current voice room who are in none of the group's known teams,
    /// provided that the team has a free place.
    /// </summary>
    public void InvitePlayerJoinTeam(long teamID)
    {
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom)
        {
            Util.ShowFlyText("您当前未处于语音频道中" + RideCompanion.HowToMeetHint, 2);
            return;
        }
        if (CommonTeamController.Instance.GetTeamByTeamID(teamID) is { Count: >= TeamSize })
        {
            Util.ShowFlyText("当前队伍人数已满", 2);
            return;
        }
        var players = ParkDataManager.Instance.GetVoiceRoomPlayersId().Where(uid => !PlayerInGroup(uid)).ToList();
        if (players.Count == 0)
        {
            Util.ShowFlyText("您当前所在语音频道中没有可邀请的玩家" + RideCompanion.HowToMeetHint, 2);
            return;
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            PlayerList = players,
            SelectPlayersDelegate = chosen =>
            {
                foreach (var uid in chosen ?? []) SendTeamInvitation(teamID, uid);
            },
        });
    }

    /// <summary>
    /// Both a push and the opening of the panel can lead here, so a window that is already open is
    /// kept. The timestamp becomes the end of its countdown.
    /// </summary>
    private void AskToConfirmMatch()
    {
        if (!UIManager.Instance.IsPopWindowOpening(UIDef.UIMatchConfrim))
            UIManager.Instance.OpenPopWindow(UIDef.UIMatchConfrim, args: ReadyCancelTimestamp);
    }

    /// <summary>
    /// Sends two reports, one with the last push stored by the service and one with the last push
    /// that reached CommonTeamController. Comparing them shows whether the two differ.
    /// </summary>
    private static void ReportMissingTeam(long teamId)
    {
        var (service, teams) = (GameService.Instance, CommonTeamController.Instance);
        TrackPointManager.ReportInfoMsg(
            "CommonTeamNull",
            $"query team id {teamId}; recive team data. time {service.CommonTeamInfoUpdateStamp} "
                + $"content {DescribeTeam(service.LastTeamInfoPushData)} ");
        TrackPointManager.ReportInfoMsg(
            "CommonTeamNull",
            $"query team id {teamId}; last update team data. time {teams.UpdateTeamDataStamp} content {DescribeTeam(teams.LastPushTeamInfo)}");
    }

    private static string DescribeTeam(SCGameTeamInfoPush? push) => push is null
        ? ""
        : $"teamid : {push.TeamId}, dismissed : {push.Dismissed}, ownerid : {push.OwnerId}, "
            + $"mate : {string.Concat(push.Mate.Select(mate => $"{mate.PlayerId},"))}";

    private void AddButtons(UIMatchModel.UIMatchModelData panel)
    {
        var isLocal = CurrentType == GameType.ParkourLocal;
        panel.TitileInfo = isLocal ? "私人比赛" : "匹配模式";
        panel.StartGameAction = Parkour_StartLocalGame;
        panel.StartMatchAction = StartMatch;
        panel.CancelMatchAction = CancelMatch;
        panel.ExitRoomAction = ExitRoom;
        // Members can only leave. An owner gets the start button for a local game, and otherwise
        // the button that fits the search: cancel during Matching, start in other states.
        panel.ShowBtnEnum = !IsGroupOwner ? UIMatchModel.ShowBtnEnum.ExitRoomBtn
            : isLocal ? UIMatchModel.ShowBtnEnum.StartGameBtn
            : CurrentMatchState == MatchState.Matching ? UIMatchModel.ShowBtnEnum.CancelMatchBtn
            : UIMatchModel.ShowBtnEnum.StartMatchBtn;
    }

    /// <summary>
    /// Closing the panel gives up the group: a member leaves the team, while the owner removes the
    /// whole group.
    /// </summary>
    private void OnPanelClosed()
    {
        if (!IsGroupOwner)
        {
            ExitRoom();
            return;
        }
        DeleteNewGroup();
    }

    private bool CheckTeamsAreFull()
    {
        // Teams with 2 and 1 members fail the check, because each needs 2.
        if (KnownTeams.All(team => team.Count >= TeamSize)) return true;
        Util.ShowFlyText("人数不足");
        return false;
    }

    /// <summary>Performs an action that ends the search for opponents. If a search is in progress, the player must confirm first.</summary>
    private void ConfirmDuringSearch(string question, string confirmText, Action onConfirmed)
    {
        if (CurrentMatchState != MatchState.Matching)
        {
            onConfirmed();
            return;
        }
        // Staying opens the panel again, because closing it can be what led to this question.
        List<SecondaryItemData> buttons = [
            new() { BtnTxtInfo = confirmText, OnBtnClickAction = onConfirmed },
            new() { BtnTxtInfo = "留下来", OnBtnClickAction = CreateParkourGroupView }
        ];
        UIManager.Instance.ShowSecondaryConfirm("", question, buttons, UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue, CreateParkourGroupView);
    }

    private void SendTeamInvitation(long teamID, long inviteeUid)
    {
        if (RideCompanion.FindAvailableCompanion([inviteeUid]) is null) return;
        // The list of players was made when the friend window opened, and this player may have
        // joined a team since.
        if (GetTeamMate(inviteeUid) is { } mate)
        {
            Util.ShowFlyText($"你邀请的玩家 {mate.NickName} 已经在队伍中");
            return;
        }
        GameService.Instance.CommonTeamInvite(teamID, inviteeUid, null, (code, _) => RefusalTexts.ShowInviteeRefusal(code));
    }
}
