namespace Client;

/// <summary>A text that leaves by itself once it can have been read.</summary>
public abstract class PassingText : Component
{
    /// <summary>What the way out takes on top of the time to read.</summary>
    private const float EndTime = 0.47f;

    private Animator? animator;
    private float duration;
    private double begin;

    public void SetDuration(float t) => duration = t + EndTime;

    /// <summary>It is still true: the time to read begins again.</summary>
    public void Stay() => begin = World.Time.RealNow;

    /// <summary>The end animation calls this.</summary>
    public virtual void DestroySelf() => Object.Destroy();

    protected override void OnStart()
    {
        animator = Get<Animator>();
        begin = World.Time.RealNow;
    }

    protected override void OnStep()
    {
        if (World.Time.RealNow - begin > duration) animator?.SetBool("end", true);
    }
}
