namespace Client;

/// <summary>The dark behind the front window. A tap on it closes that window, when the window allows it.</summary>
public sealed class UIRootMask : Component
{
    public Animator? m_Animator;

    private bool m_IsShow;
    private ShowPlace m_ShowPlace;
    private int showFrameIndex;

    public enum ShowPlace
    {
        None,
        PopUI,
        MsgUI,
    }

    public bool IsShown => m_IsShow;

    public void Show()
    {
        m_IsShow = true;
        Object.IsActive = true;
        m_Animator?.ResetTrigger("hide");
        m_Animator?.SetTrigger("show");
        showFrameIndex = World.Time.Frame;
    }

    public void Hide()
    {
        m_IsShow = false;
        // Both triggers within one frame would cancel each other.
        if (World.Time.Frame == showFrameIndex) TimerScheduler.Instance.DelayCall(0, PlayHide, true);
        else PlayHide();
    }

    public void SetShowPlace(ShowPlace place) => m_ShowPlace = place;

    public void OnClick() => CloseFront(byKey: false);

    /// <summary>The hide animation has ended; its clip calls this.</summary>
    public void OnHideEnd()
    {
        if (!m_IsShow) Object.IsActive = false;
    }

    /// <summary>The Escape key does what the × of the front window does. A question it answers with no.</summary>
    public void OnEscape()
    {
        var front = m_ShowPlace == ShowPlace.MsgUI ? LastChild(UIRoot.Instance.m_MsgBox) : null;
        if (front?.Get<UIMsgSecondaryConfirm>() is { } question) question.OnClickClose();
        else if (front?.Get<UIMsgBox>() is { } box && box.TryDecline()) return;
        else CloseFront(byKey: true);
    }

    public void TryClosePopWindow(bool byKey = false)
    {
        var target = UIManager.Instance.m_TopPopWindow ?? LastChild(UIRoot.Instance.m_Pop)?.Get<UIPopWindow>();
        if (target is { } window && window.SubWindowCount() > 0) target = window.GetSubWinows()[^1];
        TryClose(target, byKey);
    }

    public void TryCloseMsgWindow(bool byKey = false) => TryClose(LastChild(UIRoot.Instance.m_MsgBox)?.Get<UIMsgBox>(), byKey);

    private static SceneObject? LastChild(SceneObject? layer) => layer is { Children: [.., var last] } ? last : null;

    private static void TryClose(UIPopWindow? window, bool byKey)
    {
        if (window is not { BtnClose: { } button } || !window.IsShowOver()) return;
        if (window.CanCloseByMask || (byKey && button.Object.IsActiveInTree && button.IsInteractable)) button.Invoke();
    }

    private void CloseFront(bool byKey)
    {
        if (m_ShowPlace == ShowPlace.MsgUI) TryCloseMsgWindow(byKey);
        else if (m_ShowPlace == ShowPlace.PopUI) TryClosePopWindow(byKey);
    }

    private void PlayHide()
    {
        // Another window may have come meanwhile.
        if (!IsAlive || m_IsShow) return;
        if (m_Animator is not { Controller: not null } || !Object.IsActiveInTree)
        {
            OnHideEnd();
            return;
        }
        m_Animator.ResetTrigger("show");
        m_Animator.SetTrigger("hide");
    }
}
