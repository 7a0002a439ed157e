namespace Client;

/// <summary>
/// A hint that tells new players how to turn the camera. When they close it, an arrow shows them the way to the game house.
/// </summary>
public sealed class UIGuideRotate : UITopWindow
{
    private const string Arrow = "Assets/Art_Demo/Environment/Guide/Prefabs/GuidePrefab.prefab";

    /// <summary>Seconds for which the hint can't be closed. Otherwise, the click that opened it could also close it.</summary>
    private const double MinShowTime = 0.4;

    private double opened;

    public override void Close()
    {
        if (Object.IsDying) return;
        OnClosed();
        Release();
    }

    public override void OnClosed()
    {
        base.OnClosed();
        if (SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene) return;
        Util.ShowFlyText("跟随箭头引导前往游戏屋吧！", 2);
        GameManager.Instance.selfPlayer?.CreateGuideArrow(Arrow);
    }

    protected override void OnEnable()
    {
        opened = World.Time.RealNow;
        EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (World.Time.RealNow < opened + MinShowTime) return;
        if (World.Input.WasPressed(Key.Escape) || World.Input.Touches.Any(touch => touch is { Id: 0, Phase: TouchPhase.Began })) Close();
    }

    /// <summary>Closes the hint without showing the arrow, because the player is leaving the park.</summary>
    private void OnExitScene(SceneType next)
    {
        base.OnClosed();
        Release();
    }
}
