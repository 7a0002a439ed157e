namespace Client;

/// <summary>Base class of all windows.</summary>
public abstract class UIBase : Component
{
    public Animator? m_Animator;

    private bool hasClosed;

    public virtual void Open(object? arg) { }

    public virtual void Show() { }

    public virtual void Hide() { }

    public virtual void Close() { }

    /// <summary>Removes the window without an animation, and without notifying the code that opened it.</summary>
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
        EventDispatcher.RemoveListenersOf(this);
    }

    public virtual void Release()
    {
        if (Object.IsAlive) Object.Destroy();
    }

    protected override void OnCreate() => m_Animator ??= Get<Animator>();

    /// <summary>Whether the window has been closed, or is being destroyed.</summary>
    internal bool IsLeaving => hasClosed || !IsAlive || Object.IsDying;

    /// <summary>Whether the window is visible and has animations.</summary>
    private protected bool CanPlay => Object.IsActiveInTree && m_Animator is { Controller: not null, Enabled: true };

    /// <summary>Starts the window's opening or hiding animation, and cancels the other one.</summary>
    private protected void Play(string trigger, string cancelledTrigger)
    {
        m_Animator!.ResetTrigger(cancelledTrigger);
        m_Animator.SetTrigger(trigger);
    }
}
