namespace Client;

/// <summary>The dark background behind the front window. Clicking it closes most windows.</summary>
public sealed class UIRootMask : Component, IPointerDown
{
    public Animator? m_Animator;

    private bool m_IsShow;

    /// <summary>Whether the player clicked before the window was fully open. Such clicks are ignored.</summary>
    private bool clickedTooEarly;

    public void Show()
    {
        if (m_IsShow) return;
        m_IsShow = true;
        Object.IsActive = true;
        m_Animator?.ResetTrigger("hide");
        m_Animator?.SetTrigger("show");
    }

    public void Hide()
    {
        if (!m_IsShow) return;
        m_IsShow = false;
        m_Animator?.ResetTrigger("show");
        m_Animator?.SetTrigger("hide");
        if (m_Animator is not { Controller: not null } || !Object.IsActiveInTree) OnHideEnd();
    }

    void IPointerDown.OnPointerDown(PointerEvent pointer) => clickedTooEarly = UIRoot.Front?.IsShowOver() != true;

    /// <summary>Closes the front window, unless it must be closed with its own buttons.</summary>
    public void OnClick()
    {
        if (clickedTooEarly || UIRoot.Front is not { CanCloseByMask: true, BtnClose: { } button } front
            || !front.IsShowOver()
            || (front is not UIMsgBox && front.Object.Parent == UIRoot.Instance.m_MsgBox))
            return;
        button.Invoke();
        // Ignore clicks until the window has gone. Otherwise, a double click would also close the next window.
        Get<Button>()!.IgnoreClicksWhile(() => front is { IsLeaving: true, IsAlive: true });
    }

    /// <summary>Called by the hiding animation when it ends.</summary>
    public void OnHideEnd()
    {
        if (!m_IsShow) Object.IsActive = false;
    }
}
