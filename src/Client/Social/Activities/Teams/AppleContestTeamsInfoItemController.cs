namespace Client;

/// <summary>A team before a contest, with its members, and a button to join or leave it.</summary>
public sealed class AppleContestTeamsInfoItemController : Component
{
    public TeamMatePlace[] places = [];
    public Text textTeamName;
    public Text textBtnOperation;
    public Button btnChangeName;
    public InputField inputTeamName;

    private string originalName = "";

    [NotASetting]
    public int teamID { get; private set; }

    [NotASetting]
    public bool isEditing { get; private set; }

    private bool IsOwn => teamID == DataManager.Instance.selfTeamID;

    public void ShowTeam(int teamID)
    {
        if (teamID != this.teamID) isEditing = false;
        this.teamID = teamID;
        UpdateTeam();
    }

    public void UpdateTeam()
    {
        var data = DataManager.Instance;
        var team = data.GetTeamData(teamID);
        var isHost = data.activityRole == ActivityRole.Host;
        textTeamName.Value = team?.Name ?? $"队伍{teamID}";
        for (var i = 0; i < places.Length; i++) places[i].Show(team?.Players.ElementAtOrDefault(i));
        textBtnOperation.Value = isHost ? "解散" : IsOwn ? "离开" : "加入";
        // Keep the text field open if the player is typing a new name for their team.
        SetNameEditing(isEditing && IsOwn);
    }

    public void OnClickOperationButton()
    {
        var data = DataManager.Instance;
        // Whether the player's team would be too small for the contest without them.
        var isNeededInTeam = data.activityState == ActivityState.Start
            && data.GetSelfTeamData() is { Players.Count: Global.TEAM_MEMBER_MIN_COUNT };
        if (data.activityRole == ActivityRole.Host) GameService.Instance.DismissTeam(teamID);
        else if (IsOwn && isNeededInTeam) Util.ShowFlyText("离开后伍达不到最少人数要求，请不要离开哦");
        else if (IsOwn) GameService.Instance.TeamExit();
        else if (data.GetTeamData(teamID) is { Players.Count: >= Global.TEAM_MEMBER_MAX_COUNT }) Util.ShowFlyText("队伍已满");
        else if (isNeededInTeam) Util.ShowFlyText("换队后原队伍达不到最少人数要求，不能换队哦");
        else GameService.Instance.TeamJoin(teamID);
    }

    public void OnClickChangeNameButton()
    {
        if (!IsOwn || isEditing) return;
        originalName = textTeamName.Value;
        SetNameEditing(true);
        // Keep a name that is too long, so that the player can shorten it.
        if (inputTeamName.Value.Length <= Global.TEAM_NAME_MAX_LENGTH) inputTeamName.Value = originalName;
        inputTeamName.Focus();
    }

    public void OnEndEdit()
    {
        if (!isEditing) return;
        var name = inputTeamName.Value;
        SetNameEditing(false);
        if (name.Length == 0 || name == originalName || name == textTeamName.Value) return;
        if (name.Length > Global.TEAM_NAME_MAX_LENGTH)
        {
            Util.ShowFlyText($"队伍名字不能超过{Global.TEAM_NAME_MAX_LENGTH}个字符");
            return;
        }
        textTeamName.Value = name;
        // If the server rejects the new name, show the old one again.
        GameService.Instance.TeamUpdate(teamID, name, (_, _) =>
        {
            if (this.IsAlive()) UpdateTeam();
        });
    }

    private void SetNameEditing(bool isEditingName)
    {
        isEditing = isEditingName;
        inputTeamName.Object.IsActive = isEditingName;
        textTeamName.Object.IsActive = !isEditingName;
        btnChangeName.Object.IsActive = !isEditingName && IsOwn && DataManager.Instance.activityRole != ActivityRole.Host;
    }
}
