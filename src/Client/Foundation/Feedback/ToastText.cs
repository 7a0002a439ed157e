namespace Client;

/// <summary>One line among the toasts.</summary>
public class ToastText : Component
{
    public Text textObj;
    public ToastTextQueue queue;

    private Animator? animator;
    private float duration;
    private double begin;

    public virtual void SetDuration(float t) => duration = t + HintText.EndTime;

    /// <summary>The end animation calls this.</summary>
    public virtual void DestroySelf()
    {
        queue.OnDestroyToast(this);
        Object.Destroy();
    }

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
