namespace Client;

public sealed partial class UIManager
{
    private ChangeSceneLoadingController? m_ChangeSceneLoadingWindow;
    private ProgressIndicatorController? m_Indicatorwindow;
    private int m_IndicatorShowCount;

    /// <summary>Shows that the game is busy until as many calls have said that it is not.</summary>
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

    /// <summary>Covers the screen for a change of scenes, then runs the change.</summary>
    public void ShowChangeSceneLoading(Action? callBack)
    {
        if (ResourceManager.Instance.LoadSceneObject(UIDef.UIChangeSceneLoading) is { } loaded)
        {
            // One change may follow another before the first has uncovered the screen.
            HideChangeSceneLoading();
            m_ChangeSceneLoadingWindow = loaded.Get<ChangeSceneLoadingController>();
            loaded.SetParent(UIRoot.Instance.m_ChangeSceneLoading);
        }
        // Without a cover the change must go on all the same.
        callBack?.Invoke();
    }

    public void HideChangeSceneLoading()
    {
        m_ChangeSceneLoadingWindow?.Release();
        m_ChangeSceneLoadingWindow = null;
    }

    /// <summary>Whoever goes along with somebody waits for no answer of their own any more.</summary>
    public static void StopWaitingForAnswers()
    {
        WaittingInviteBox.CloseBox();
        WaittingBoxWithCountdown.CloseBox();
    }
}
