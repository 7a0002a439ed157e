namespace Client;

/// <summary>Opens windows by the path of their template, and decides which pop-up window is visible.</summary>
public sealed partial class UIManager : Singleton<UIManager>, IOnClear
{
    private readonly List<UIPopWindow> m_PopUpWindows = [];
    private readonly List<UIPopWindow> m_ToPopWindows = [];

    /// <summary>The visible pop-up window, or null.</summary>
    public UIPopWindow? m_TopPopWindow { get; private set; }

    /// <summary>Hides the current pop-up window, and opens a new one. Does nothing if the same window is already open.</summary>
    /// <param name="callBack">Runs when the window has closed.</param>
    /// <param name="forceOpen">Whether to open the window a second time if it is already open.</param>
    public void OpenPopWindow(
        string name, Action<UIPopWindow>? onLoaded = null, object? args = null, Action? callBack = null, bool forceOpen = false)
    {
        name = ResourceManager.TemplatePath(name);
        if (!forceOpen && IsPopWindowOpening(name))
        {
            LogUtil.LogDebug("!!!!!!!!!{0} window is opened", name);
            return;
        }
        if (Load<UIPopWindow>(name, "UIPopWindow") is not { } window) return;
        window.Object.Name = name;
        AddPopWindow(window, args, callBack);
        onLoaded?.Invoke(window);
        HideTopWindow();
    }

    public void OpenPopWindow(SceneObject windowObject, object? args, Action? callBack)
    {
        if (windowObject.Get<UIPopWindow>() is not { } window) return;
        AddPopWindow(window, args, callBack);
        HideTopWindow();
    }

    /// <summary>Opens a window on top of the visible pop-up window, without hiding that one.</summary>
    /// <param name="parent">The window that the new one belongs to. By default, this is the visible pop-up window.</param>
    public void ShowSubPopWindow(
        string name, Action<UISubPopWindow>? onLoaded = null, object? args = null, Action? callBack = null, UIPopWindow? parent = null)
    {
        if (Load<UISubPopWindow>(name, "ShowSubPopWindow") is not { } window) return;
        window.Object.Name = name;
        window.m_CallBack = callBack;
        window.Open(args);
        window.Show();
        // Don't attach the new window to one that is closing, because it would be closed as well.
        if ((parent ?? m_TopPopWindow) is { m_IsClose: false } below) below.AddSubWindow(window);
        window.Object.SetParent(parent?.Object.Parent ?? UIRoot.Instance.m_Pop);
        onLoaded?.Invoke(window);
    }

    /// <summary>Opens a main screen, or a panel that belongs to the scene.</summary>
    public void OpenLevelWindow(string name, Action<UITopWindow?>? onLoaded = null, object? args = null, bool moveToBottom = false)
    {
        UITopWindow? window = null;
        if (ResourceManager.Instance.LoadSceneObject(name) is { } loaded)
        {
            OpenLevelWindow(loaded, args);
            if (moveToBottom) loaded.ChildIndex = 0;
            window = loaded.Get<UITopWindow>();
        }
        onLoaded?.Invoke(window);
    }

    public void OpenLevelWindow(SceneObject windowObject, object? args = null)
    {
        windowObject.SetParent(UIRoot.Instance.m_Level);
        OpenAndShow(windowObject, args);
    }

    public void OpenTopWindow(string name, Action<SceneObject?>? onLoaded = null, object? args = null)
    {
        var loaded = ResourceManager.Instance.LoadSceneObject(name);
        if (loaded is not null) OpenTopWindow(loaded, args);
        onLoaded?.Invoke(loaded);
    }

    public void OpenTopWindow(SceneObject windowObject, object? args = null)
    {
        OpenAndShow(windowObject, args);
        windowObject.SetParent(UIRoot.Instance.m_Top);
    }

    /// <summary>Opens a window that appears for a moment above most others, such as a toast.</summary>
    public void OpenEffectWindow(string name, Action<UITopWindow?>? onLoaded = null, object? args = null)
    {
        UITopWindow? window = null;
        if (ResourceManager.Instance.LoadSceneObject(name) is { } loaded)
        {
            loaded.SetParent(UIRoot.Instance.m_Effect);
            OpenAndShow(loaded, args);
            window = loaded.Get<UITopWindow>();
        }
        onLoaded?.Invoke(window);
    }

    public void OpenGuideWindow(string name, Action<UIGuideWindow?>? onLoaded = null, object? args = null)
    {
        var loaded = ResourceManager.Instance.LoadSceneObject(name);
        var window = loaded?.Get<UIGuideWindow>();
        if (window is not null)
        {
            window.Object.Name = name;
            window.Open(args);
            window.Object.SetParent(UIRoot.Instance.m_Guide);
        }
        else if (loaded is not null)
        {
            LogUtil.LogDebug("Error: UIPopWindow component NOT found! [{0}]", name);
        }
        onLoaded?.Invoke(window);
    }

    /// <summary>Opens a window on the same layer as the message boxes.</summary>
    public void ShowPageOnMsgBoxNode(string name, Action<UIPopWindow>? onLoaded = null, object? args = null, Action? callBack = null) =>
        ShowOnLayer(name, UIRoot.Instance.m_MsgBox, onLoaded, args, callBack);

    /// <summary>Opens a window on the given layer at once, without hiding the current pop-up window.</summary>
    internal void ShowOnLayer(
        string name, SceneObject? layer, Action<UIPopWindow>? onLoaded = null, object? args = null, Action? callBack = null)
    {
        if (Load<UIPopWindow>(name, "ShowPageOnMsgBoxNode") is not { } window) return;
        window.Object.Name = name;
        window.m_CallBack = callBack;
        window.Open(args);
        window.Show();
        window.Object.SetParent(layer);
        onLoaded?.Invoke(window);
    }

    /// <summary>Removes a closed pop-up window, and shows the next one.</summary>
    public void ClosePopWindow(UIPopWindow window)
    {
        if (!m_PopUpWindows.Remove(window)) m_ToPopWindows.Remove(window);
        window.Release();
        OnPopWindowHideEnded(window);
    }

    public void CloseTopWindow()
    {
        if (m_TopPopWindow is { } visible)
        {
            visible.Release();
            m_PopUpWindows.Remove(visible);
            m_TopPopWindow = null;
        }
        ShowNewestPopWindow();
    }

    public UIPopWindow? GetTopPopWindow() => m_TopPopWindow;

    public bool IsPopWindowOpening(string templateName)
    {
        templateName = ResourceManager.TemplatePath(templateName);
        return m_PopUpWindows.Concat(m_ToPopWindows).Any(window => window.Object.Name == templateName && !window.m_IsClose);
    }

    /// <summary>Returns a pop-up window that is waiting to be shown, or null.</summary>
    public UIPopWindow? GetOpenedWindow(string templateName) =>
        m_ToPopWindows.Find(window => window.Object.Name == ResourceManager.TemplatePath(templateName));

    /// <summary>Removes all pop-up windows without notifying the code that opened them.</summary>
    public void ClearPopUpWindows()
    {
        // Some sub-windows have no parent window, so remove them separately.
        foreach (var sub in UIRoot.Existing?.m_Pop?.GetAllBelow<UISubPopWindow>(inactiveToo: true) ?? []) sub.ForceClear();
        foreach (var window in m_PopUpWindows.Concat(m_ToPopWindows).ToArray()) window.ForceClear();
        m_PopUpWindows.Clear();
        m_ToPopWindows.Clear();
        m_TopPopWindow = null;
        UIRoot.Existing?.m_Top?.RemoveAllChildren();
    }

    /// <summary>Removes all windows except main screens, private messages and permanent message boxes.</summary>
    public void ClearAllWindows(bool isContainsChangeSceneLoading)
    {
        ClearPopUpWindows();
        if (isContainsChangeSceneLoading) HideChangeSceneLoading();
        if (UIRoot.Existing is not { } root) return;
        root.m_Guide?.RemoveAllChildren();
        root.m_Effect?.RemoveAllChildren();
        root.m_Notices?.RemoveAllChildren();
        foreach (var child in root.m_MsgBox?.Children ?? [])
            if (child.Get<UIPopWindow>() is not (null or UIMsgBox { DontAutoDestroy: true })) child.Destroy();
    }

    public void OnClear() { }

    /// <summary>Shows the newest pop-up window after the previous one has been hidden.</summary>
    public void OnPopWindowHideEnded(UIPopWindow? window)
    {
        if (window != m_TopPopWindow) return;
        m_TopPopWindow = null;
        m_PopUpWindows.AddRange(m_ToPopWindows);
        m_ToPopWindows.Clear();
        ShowNewestPopWindow();
    }

    private static T? Load<T>(string name, string what) where T : UIPopWindow
    {
        if (ResourceManager.Instance.LoadSceneObject(name) is not { } loaded)
        {
            LogUtil.LogDebug("Error: there is no template [{0}]", name);
            return null;
        }
        if (loaded.Get<T>() is { } window) return window;
        LogUtil.LogDebug("Error: {0} component NOT found! [{1}]", what, name);
        loaded.Destroy();
        return null;
    }

    private static void OpenAndShow(SceneObject windowObject, object? args)
    {
        if (windowObject.Get<UITopWindow>() is not { } window) return;
        window.Open(args);
        window.Show();
    }

    private void AddPopWindow(UIPopWindow window, object? args, Action? callBack)
    {
        window.m_CallBack = callBack;
        window.Open(args);
        window.Object.SetParent(UIRoot.Instance.m_Pop);
        window.Object.IsActive = false;
        // The window may have closed itself, because it had nothing to show.
        if (window.m_IsClose) window.Release();
        else m_ToPopWindows.Add(window);
    }

    private void HideTopWindow()
    {
        if (m_TopPopWindow is { IsAlive: true, Object.IsActive: true } visible) visible.Hide();
        else OnPopWindowHideEnded(m_TopPopWindow);
    }

    private void ShowNewestPopWindow()
    {
        if (m_PopUpWindows.Count == 0) return;
        m_TopPopWindow = m_PopUpWindows[^1];
        m_TopPopWindow.Show();
    }
}
