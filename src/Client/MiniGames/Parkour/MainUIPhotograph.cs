namespace Client;

/// <summary>The button for taking a photo at the finish of a parkour race.</summary>
public sealed class MainUIPhotograph : Component
{
    public SceneObject m_CameraPhotographObj;

    public void SetCameraObjState(bool show) => m_CameraPhotographObj.IsActive = show;

    public void OnClickCamera()
    {
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()?.chunkController is not { } course) return;
        var data = ParkourDataManager.Instance;
        var time = data.FinishTeamsTime.GetValueOrDefault(data.SelfTeamID);
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourPhotograph, args: new UIParkourPhotograph.InfoData
        {
            cpName = course.cpName,
            Time = FormatRaceTime(time),
            parkourTime = time,
            selfDeadCount = course.deadCount,
            cpfDeadCount = course.cpDeadCount,
            selfOffLined = MatchGroupController.Instance.IsOfflineRestore,
            cpOffLined = course.cpOffLined,
            win = data.SelfTeamID == data.WinTeamId,
        });
    }

    /// <summary>Returns a team's race time as text.</summary>
    /// <param name="milliseconds">The race time. A time of 0 gives an empty text.</param>
    public static string FormatRaceTime(long milliseconds)
    {
        if (milliseconds == 0) return "";
        var time = TimeSpan.FromMilliseconds(milliseconds);
        return "通关时间：" + FormatTimeUnit((int)time.TotalHours, "时") + FormatTimeUnit(time.Minutes, "分") + FormatTimeUnit(time.Seconds, "秒");
    }

    private static string FormatTimeUnit(int number, string unit) => number == 0 ? "" : number.ToString() + unit;
}
