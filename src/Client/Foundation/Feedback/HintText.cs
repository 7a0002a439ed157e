namespace Client;

/// <summary>A short word that floats up and is gone.</summary>
public sealed class HintText : Component
{
    /// <summary>What the way out takes on top of the time to read.</summary>
    internal const float EndTime = 0.47f;

    public Text? m_Text;

    private Animator? animator;
    private float duration;
    private double begin;

    public void ShowText(string description)
    {
        if (m_Text is { } text) text.Value = description;
    }

    public void SetDuration(float t) => duration = t + EndTime;

    /// <summary>The end animation calls this.</summary>
    public void DestroySelf() => Object.Destroy();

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
