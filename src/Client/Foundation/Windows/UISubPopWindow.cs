namespace Client;

/// <summary>A window on top of a pop-up window. Both are shown and hidden together.</summary>
public class UISubPopWindow : UIPopWindow
{
    /// <summary>Whether the window is shown again when its parent window reappears.</summary>
    [NotASetting]
    public bool IsActivity { get; set; }

    [NotASetting]
    public UIPopWindow? ParentWindow { get; private set; }

    public override void OnOpened(object? arg) => IsActivity = true;

    public void SetParent(UIPopWindow parent) => ParentWindow = parent;

    public override void OnHideBack()
    {
        ResetAnimationState();
        if (!m_IsClose) return;
        m_CallBack?.Invoke();
        OnCloseHideBack();
        if (ParentWindow.IsAlive()) ParentWindow.RemoveSubWindow(this);
        Release();
    }
}
