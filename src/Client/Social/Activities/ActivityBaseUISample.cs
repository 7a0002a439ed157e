/*
 * Puts the contest screen into fixed situations by giving Contest.SetUp a contest type, a phase
 * and, for the host's view, a role. The methods can be run in any order, and ShowPunishmentInWoods
 * builds on Show.
 */
namespace Gallery;

public sealed class ActivityBaseUISample : Sample
{
    public void ShowAppleContest() => Contest.SetUp(ActivityType.AppleContest, ActivityState.Gaming);

    public void ShowGhostChase() => Contest.SetUp(ActivityType.GhostChase, ActivityState.Gaming);

    public void Stars() => Contest.SetUp(ActivityType.ShiningLight, ActivityState.Gaming);

    public void Start() => Contest.SetUp(ActivityType.ShiningLight, ActivityState.Start);

    public void ShowResult() => Contest.SetUp(ActivityType.AppleContest, ActivityState.Result);

    public void Show() => Contest.SetUp(ActivityType.AppleContest, ActivityState.Show);

    /// <summary>Shows the punishment screen together with the main screen, as in the game.</summary>
    public void ShowPunishmentInWoods()
    {
        // Tables, scene and main window come before Show, so the scene and the main window are
        // already there when the contest is set up.
        TableManager.Instance.LoadTables();
        SceneMan.Instance.InitSceneController("MainScene");
        UIManager.Instance.OpenLevelWindow(UIDef.UIMain);
        Show();
    }

    public void ShowPunishmentForHost() => Contest.SetUp(ActivityType.AppleContest, ActivityState.Show, ActivityRole.Host);
}
