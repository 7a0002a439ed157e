namespace Client;

/// <summary>The dark background behind the front window. If the window allows it, a click on the background closes it.</summary>
public sealed class UIRootMask : Component, IPointerDown
{
    public Animator? m_Animator;

    private bool m_IsShow;

    /// <summary>Whether the player clicked before the window was fully visible. They wanted to click something behind it.</summary>
    private bool isTooEarly;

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

    void IPointerDown.OnPointerDown(PointerEvent pointer) => isTooEarly = UIRoot.Front?.IsShowOver() != true;

    /// <summary>
    /// Closes the front window. Pages and questions on the layer of message boxes can only be closed by their own buttons.
    /// </summary>
    public void OnClick()
    {
        if (isTooEarly || UIRoot.Front is not { CanCloseByMask: true, BtnClose: { } button } front
            || !front.IsShowOver()
            || (front is not UIMsgBox && front.Object.Parent == UIRoot.Instance.m_MsgBox))
            return;
        button.Invoke();
        // Ignore clicks until the window has gone, so that a double click doesn't close the next window, too.
        Get<Button>()!.IgnoreClicksWhile(() => front is { IsLeaving: true, IsAlive: true });
    }

    /// <summary>Called by the hiding animation when it ends.</summary>
    public void OnHideEnd()
    {
        if (!m_IsShow) Object.IsActive = false;
    }
}
