namespace Client;

/// <summary>
/// A spinning symbol that is shown while the game is busy. It appears only after a second, so it isn't visible for short waits.
/// </summary>
public sealed class ProgressIndicatorController : UITopWindow
{
    private const double HiddenTime = 1;
    private const double MaxDisplayTime = 30;

    public SceneObject indicatorImg;
    public SceneObject indicatorObj;
    public float rotateSpeed = 200;

    private double openTime;

    protected override void OnStart()
    {
        openTime = World.Time.RealNow;
        indicatorObj.IsActive = false;
    }

    protected override void OnFrame()
    {
        var shown = World.Time.RealNow - openTime;
        if (shown <= HiddenTime) return;
        indicatorObj.IsActive = true;
        indicatorImg.Spin(-rotateSpeed);
        if (shown > MaxDisplayTime) UIManager.Instance.HideIndicator();
    }
}
