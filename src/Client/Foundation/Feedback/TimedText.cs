namespace Client;

/// <summary>A text that leaves by itself once it can have been read.</summary>
public abstract class TimedText : Component
{
    /// <summary>What the way out takes on top of the time to read.</summary>
    private const float EndTime = 0.47f;

    private Animator? animator;
    private float duration;
    private double begin;
    private Func<bool>? isOver;

    public void SetDuration(float t) => duration = t + EndTime;

    /// <summary>It is still true: the time to read begins again.</summary>
    public void Stay() => begin = World.Time.RealNow;

    /// <summary>It leaves earlier when it is no longer true.</summary>
    public void EndWhen(Func<bool> isOver) => this.isOver = isOver;

    /// <summary>The end animation calls this.</summary>
    public virtual void DestroySelf() => Object.Destroy();

    protected override void OnStart()
    {
        animator = Get<Animator>();
        begin = World.Time.RealNow;
    }

    protected override void OnStep()
    {
        if (World.Time.RealNow - begin > duration || isOver?.Invoke() == true) animator?.SetBool("end", true);
    }
}
