namespace Client;

/// <summary>A ball that was thrown at a basketball machine.</summary>
public sealed class Basketball : Component
{
    /// <summary>Seconds until the ball disappears. Its score is shown earlier, after <see cref="endTime"/> seconds.</summary>
    public float duration = 4;
    public float endTime = 1.5f;

    /// <summary>The trail of a ball that scores two points.</summary>
    public SceneObject wonderfulObj;

    private double createTime;
    private Action? endCall;

    public void OnEnd(Action callback) => endCall = callback;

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
