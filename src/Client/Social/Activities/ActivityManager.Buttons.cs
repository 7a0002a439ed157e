/*
 * Puts together the main screen's contest and stage buttons and handles the clicks on the host's
 * own ones. GetActivityBtnInfos starts with the buttons of the current contest and adds the
 * host's, each with a callback to a method here. The stage callbacks share ControlStage, which
 * sends the request and tracks it.
 */
namespace Client;

public sealed partial class ActivityManager
{
    private const string Icons = "UI/Common/Textures/";

    /// <summary>Returns the buttons that the main screen shows for the current contest.</summary>
    public List<ActivityBtnInfo> GetActivityBtnInfos()
    {
        if (Here is not (SceneType.MainScene or SceneType.StageScene)) return [];
        var data = DataManager.Instance;
        // The host's buttons are added to this same list, so a contest must return a new list on
        // each call, or they would pile up.
        var buttons = currentActivity?.GetActivityBtnInfos() ?? [];
        if (data.activityRole != ActivityRole.Host) return buttons;
        if (currentActivity is null) buttons.Add(new ActivityBtnInfo(Icons + "img_icon_start", OnClickActivityPanel, "办活动"));
        // The stage can be opened or closed only while no round is under way. In the woods with no
        // contest and the phase None, the host gets “办活动” and “开舞台”, but in Gaming just the
        // contest's own buttons.
        if (data.activityState is not (ActivityState.Unknown or ActivityState.None or ActivityState.Ready)) return buttons;
        if (Here == SceneType.StageScene)
        {
            buttons.Add(new ActivityBtnInfo(Icons + "img_icon_stage_exit", OnClickCloseStage, "关舞台"));
            buttons.Add(new ActivityBtnInfo(Icons + "img_icon_stage_details", OnClickStageInfo, "台上的人"));
        }
        else
        {
            buttons.Add(new ActivityBtnInfo(Icons + "img_icon_stage", OnClickOpenStage, "开舞台"));
        }
        return buttons;
    }

    public void OnClickActivityPanel() => UIManager.Instance.OpenPopWindow(UIDef.UIActiviyPrefab);

    public void OnClickStageInfo() => UIManager.Instance.OpenPopWindow(UIDef.StagePeoplePrefab);

    public void OnClickOpenStage() => ControlStage(true);

    public void OnClickCloseStage() => ControlStage(false);

    private static void ControlStage(bool shouldOpen)
    {
        // Checked again because the player may have stopped being the host since the buttons were
        // built.
        if (DataManager.Instance.activityRole != ActivityRole.Host) return;
        GameService.Instance.ControlStage(shouldOpen);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_STAGE_CONTROL, ("state", shouldOpen ? "1" : "0"));
    }

    /// <param name="caption">The text below the button's picture.</param>
    public sealed record ActivityBtnInfo(string btnImage, Action btnCallback, string caption);
}
