namespace Client;

/// <summary>A ball in flight.</summary>
public sealed class Basketball : Component
{
    /// <summary>When it goes, and when the throw counts as over, in seconds.</summary>
    public float duration = 4;
    public float endTime = 1.5f;

    /// <summary>Trails behind a ball that counts double.</summary>
    public SceneObject wonderfulObj;

    private double createTime;
    private Action? endCall;

    public void OnEnd(Action end) => endCall = end;

    protected override void OnStart() => createTime = World.Time.RealNow;

    protected override void OnFrame()
    {
        var age = World.Time.RealNow - createTime;
        if (age > endTime)
        {
            var end = endCall;
            endCall = null;
            end?.Invoke();
        }
        if (age > duration) Object.Destroy();
    }
}
