namespace Client;

/// <summary>Tells new players how to look around; the first touch or Escape ends it, and an arrow leads them on.</summary>
public sealed class UIGuideRotate : UITopWindow
{
    private const string Arrow = "Assets/Art_Demo/Environment/Guide/Prefabs/GuidePrefab.prefab";

    /// <summary>So long it stays: neither the press that has opened it ends it, nor the second half of a double click.</summary>
    private const double LeastTime = 0.4;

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

    protected override void OnDisable() => EventDispatcher.Forget(this);

    protected override void OnFrame()
    {
        if (World.Time.RealNow < opened + LeastTime) return;
        if (World.Input.WasPressed(Key.Escape) || World.Input.Touches.Any(touch => touch is { Id: 0, Phase: TouchPhase.Began })) Close();
    }

    /// <summary>Whoever leaves needs no arrow here.</summary>
    private void OnExitScene(SceneType next)
    {
        base.OnClosed();
        Release();
    }
}
