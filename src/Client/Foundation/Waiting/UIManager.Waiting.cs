namespace Client;

public sealed partial class UIManager
{
    private ChangeSceneLoadingController? m_ChangeSceneLoadingWindow;
    private ProgressIndicatorController? m_Indicatorwindow;
    private int m_IndicatorShowCount;

    /// <summary>Shows a spinning symbol while the game is busy. Each call needs a matching call to HideIndicator.</summary>
    public void ShowIndicator(Action? callBack = null)
    {
        if (m_IndicatorShowCount++ > 0 || m_Indicatorwindow is not null) return;
        if (ResourceManager.Instance.LoadSceneObject(UIDef.UIIndicator) is not { } loaded) return;
        m_Indicatorwindow = loaded.Get<ProgressIndicatorController>();
        loaded.SetParent(UIRoot.Instance.m_Loading);
        callBack?.Invoke();
    }

    public void HideIndicator()
    {
        m_IndicatorShowCount = Math.Max(m_IndicatorShowCount - 1, 0);
        if (m_IndicatorShowCount > 0 || m_Indicatorwindow is not { } window) return;
        window.Release();
        m_Indicatorwindow = null;
    }

    /// <summary>Covers the screen with a loading screen, and then runs the callback, which changes the scene.</summary>
    public void ShowChangeSceneLoading(Action? callBack)
    {
        if (ResourceManager.Instance.LoadSceneObject(UIDef.UIChangeSceneLoading) is { } loaded)
        {
            // Remove the old loading screen first, because two scene changes may overlap.
            HideChangeSceneLoading();
            m_ChangeSceneLoadingWindow = loaded.Get<ChangeSceneLoadingController>();
            loaded.SetParent(UIRoot.Instance.m_ChangeSceneLoading);
        }
        // Change the scene even if there is no loading screen.
        callBack?.Invoke();
    }

    public void HideChangeSceneLoading()
    {
        m_ChangeSceneLoadingWindow?.Release();
        m_ChangeSceneLoadingWindow = null;
    }

    /// <summary>Closes the windows that wait for replies, because the player has accepted someone else's invitation.</summary>
    public static void StopWaitingForReplies()
    {
        WaittingInviteBox.CloseBox();
        WaittingBoxWithCountdown.CloseBox();
    }
}
