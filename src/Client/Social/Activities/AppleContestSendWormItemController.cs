/*
 * Shows one team's name and apples in the worm window and passes a click on to that window.
 * InitData must run before the other methods, because it sets the window and the team ID that they
 * use.
 */
namespace Client;

/// <summary>A row for a team that the player can send a worm to.</summary>
public sealed class AppleContestSendWormItemController : Component
{
    private static readonly Color OwnTeamColor = new(0.9803922f, 0.8078432f, 0.5372549f);

    public Image imageBg;
    public Text textTeamName;
    public Text textAppleNum;
    public Button buttonSend;

    private AppleContestSendWormController mainController;

    [NotASetting]
    public int teamID { get; private set; }

    public void InitData(AppleContestSendWormController window, int teamID)
    {
        (mainController, this.teamID) = (window, teamID);
        var isOwn = teamID == DataManager.Instance.selfTeamID;
        textTeamName.Value = DataManager.Instance.GetTeamData(teamID)?.Name ?? $"队伍{teamID}";
        // The player's own team stays visible for comparison, but without a button, so it can't be
        // chosen.
        buttonSend.Object.IsActive = !isOwn;
        imageBg.Color = isOwn ? OwnTeamColor : Color.White;
        UpdateCountNums();
    }

    public void UpdateCountNums()
    {
        // If the team has been removed, the last count stays on display.
        if (DataManager.Instance.GetTeamData(teamID) is { } team) textAppleNum.Value = $"{team.AppleNum}";
    }

    public void OnClickSend()
    {
        // Checked before calling the window, because its OnClickSend closes it. Without worms, the
        // player sees the message and the window stays open.
        if (DataManager.Instance.bugNum < 1) Util.ShowFlyText("虫子数量不足");
        else mainController.OnClickSend(teamID);
    }
}
