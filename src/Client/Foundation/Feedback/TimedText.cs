namespace Client;

/// <summary>A message that disappears by itself after a number of seconds.</summary>
public abstract class TimedText : Component
{
    /// <summary>Seconds added to the requested duration, to make up for the animations.</summary>
    private const float AnimationTime = 0.47f;

    private Animator? animator;
    private float duration;
    private double begin;
    private Func<bool>? isOver;

    public void SetDuration(float seconds) => duration = seconds + AnimationTime;

    /// <summary>Shows the message for its full duration again, starting now.</summary>
    public void RestartTimer() => begin = World.Time.RealNow;

    /// <summary>Removes a message early when it no longer applies.</summary>
    /// <param name="isOver">Returns whether the message is outdated.</param>
    public void RemoveWhen(Func<bool> isOver) => this.isOver = isOver;

    /// <summary>Called when the animation that hides the message has ended.</summary>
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
