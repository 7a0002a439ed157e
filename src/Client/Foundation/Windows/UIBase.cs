namespace Client;

/// <summary>What all windows share.</summary>
public abstract class UIBase : Component
{
    public Animator? m_Animator;

    private bool hasClosed;

    public virtual void Open(object? arg) { }

    public virtual void Show() { }

    public virtual void Hide() { }

    public virtual void Close() { }

    /// <summary>Goes without animation and without telling its caller.</summary>
    public virtual void ForceClear()
    {
        OnClosed();
        Release();
    }

    public virtual void OnOpened(object? arg) { }

    public virtual void OnShow() { }

    public virtual void OnHide() { }

    public virtual void OnClosed()
    {
        hasClosed = true;
        EventDispatcher.Forget(this);
    }

    public virtual void Release()
    {
        if (Object.IsAlive) Object.Destroy();
    }

    protected override void OnCreate() => m_Animator ??= Get<Animator>();

    /// <summary>On its way out, or gone: it is no longer in front of anything.</summary>
    internal bool IsLeaving => hasClosed || !IsAlive || Object.IsDying;

    /// <summary>Whether an animation that starts now will come to its end.</summary>
    private protected bool CanPlay => Object.IsActiveInTree && m_Animator is { Controller: not null, Enabled: true };

    /// <summary>Starts one of the two window animations and calls off the other.</summary>
    private protected void Play(string trigger, string instead)
    {
        m_Animator!.ResetTrigger(instead);
        m_Animator.SetTrigger(trigger);
    }
}
