namespace Client;

/// <summary>What the park has to announce.</summary>
public sealed class UIParkNotice : UIPopWindow
{
    public Text msg;

    /// <summary>Whoever has just opened their park reads what friends have to type, as soon as they are there.</summary>
    public static void ShowToHost()
    {
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && ClientSettings.Current.HostApp.TakeOpening())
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
