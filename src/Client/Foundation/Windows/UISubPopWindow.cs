namespace Client;

/// <summary>A window on top of the pop window that is seen; it comes and goes with it.</summary>
public class UISubPopWindow : UIPopWindow
{
    /// <summary>Open, and to be shown again whenever its parent is.</summary>
    [NotASetting]
    public bool IsActivity { get; set; }

    /// <summary>What it stands on; none when there was no window.</summary>
    [NotASetting]
    public UIPopWindow? Below { get; private set; }

    public override void OnOpened(object? arg) => IsActivity = true;

    public void SetParent(UIPopWindow parent) => Below = parent;

    public override void OnHideBack()
    {
        EndHiding();
        if (!m_IsClose) return;
        m_CallBack?.Invoke();
        OnCloseHideBack();
        if (Below.IsAlive()) Below.RemoveSubWindow(this);
        Release();
    }
}
