namespace Client;

/// <summary>A window with the park's announcements.</summary>
public sealed class UIParkNotice : UIPopWindow
{
    public Text msg;

    /// <summary>Shows an owner who has just opened their park how friends can join.</summary>
    public static void ShowAfterOpeningPark()
    {
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && ClientSettings.Current.HostApp.IsFirstCallAfterOpeningPark())
            UIManager.Instance.OpenPopWindow(UIDef.UIParkNotice);
    }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        GameService.Instance.GetParkNotice(text =>
        {
            if (IsAlive) msg.Value = text;
        });
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "update_notice"));
    }
}
