namespace Client;

/// <summary>A window on top of the pop window that is seen; it comes and goes with it.</summary>
public class UISubPopWindow : UIPopWindow
{
    private UIPopWindow? m_Parent;

    /// <summary>Open, and to be shown again whenever its parent is.</summary>
    [NotASetting]
    public bool IsActivity { get; set; }

    public override void OnOpened(object? arg) => IsActivity = true;

    public void SetParent(UIPopWindow parent) => m_Parent = parent;

    public override void OnHideBack()
    {
        EndHiding();
        if (!m_IsClose) return;
        m_CallBack?.Invoke();
        OnCloseHideBack();
        if (m_Parent.IsAlive()) m_Parent.RemoveSubWindow(this);
        Release();
    }
}
