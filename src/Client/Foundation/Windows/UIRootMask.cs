namespace Client;

/// <summary>The dark behind the front window. A tap on it closes that window, when the window allows it.</summary>
public sealed class UIRootMask : Component, IPointerDown
{
    public Animator? m_Animator;

    private bool m_IsShow;

    /// <summary>The finger came down before the window was to be seen: it meant what lies behind.</summary>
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

    /// <summary>A page or a question among the messages is left by its own buttons only.</summary>
    public void OnClick()
    {
        if (isTooEarly || UIRoot.Front is not { CanCloseByMask: true, BtnClose: { } button } front
            || !front.IsShowOver()
            || (front is not UIMsgBox && front.Object.Parent == UIRoot.Instance.m_MsgBox))
            return;
        button.Invoke();
        // Whoever clicks twice means this window, and not the one that it stood on.
        Get<Button>()!.RestWhile(() => front is { IsLeaving: true, IsAlive: true });
    }

    /// <summary>The hide animation has ended; its clip calls this.</summary>
    public void OnHideEnd()
    {
        if (!m_IsShow) Object.IsActive = false;
    }
}
