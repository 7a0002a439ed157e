namespace Client;

/// <summary>The root object of all windows. It also handles the Escape and Enter keys.</summary>
public sealed class UIRoot : Component, IClearable
{
    private const string Template = "Assets/GameRes/NewUI/CommonPop/Prefabs/UIRoot.prefab";

    public SceneObject? m_Level;
    public SceneObject? m_Pop;
    public SceneObject? m_Top;
    public SceneObject? m_Barrage;
    public SceneObject? m_Guide;
    public SceneObject? m_Loading;
    public SceneObject? m_MsgBox;

    /// <summary>The layer for private messages. They stay in front of other windows, and remain open when the scene changes.</summary>
    public SceneObject? letters;
    public SceneObject? m_Effect;

    /// <summary>The layer for short messages that disappear by themselves.</summary>
    public SceneObject? m_Notices;
    public SceneObject? BulletComment;
    public SceneObject? m_ChangeSceneLoading;
    public UIRootMask m_Mask;
    public SceneObject? m_TouchBlocker;
    public Camera uiCamera;

    private bool isTyping;
    private bool isEscapePending;

    /// <summary>The front window in the previous frame.</summary>
    private UIPopWindow? seen;

    public static UIRoot Instance
    {
        get
        {
            if (SingletonStatic<UIRoot>.Held is { IsAlive: true, Object.IsDying: false } held) return held;
            // Don't reuse a root that is about to be destroyed.
            var found = World.Current.FindAll<UIRoot>().Find(root => !root.Object.IsDying)
                ?? ResourceManager.Instance.LoadSceneObject(Template)?.Get<UIRoot>()
                ?? throw new InvalidOperationException($"The windows' root is missing at {Template}.");
            found.Object.SurvivesScenes = true;
            SingletonStatic<UIRoot>.SetInstance(found);
            return found;
        }
    }

    /// <summary>The root object of all windows, or null if it hasn't been created yet.</summary>
    public static UIRoot? Existing => SingletonStatic<UIRoot>.Held is { IsAlive: true, Object.IsDying: false } held ? held : null;

    /// <summary>
    /// The front window if it blocks the scene, or null. Message boxes come first, then private messages, then pop-up windows.
    /// </summary>
    public static UIPopWindow? Front =>
        Existing is { } root && (
            FindNewestWindow(root.m_MsgBox) ?? FindNewestWindow(root.letters) ?? FindNewestWindow(root.m_Pop)) is { HasVeil: true } front
            ? front : null;

    public void AddBarrageNode(SceneObject? node)
    {
        if (m_Barrage is null) LogUtil.LogDebug("UIRoot AddBarrageNode m_Barrage is null...");
        else if (node is null) LogUtil.LogDebug("UIRoot AddBarrageNode node is null...");
        else node.SetParent(m_Barrage);
    }

    public void SetTouchBlock(bool isBlock)
    {
        if (m_TouchBlocker is { } blocker) blocker.IsActive = isBlock;
    }

    public bool IsTouchBlocked() => m_TouchBlocker is { IsActive: true };

    public bool HasCleared() => !IsAlive || Object.IsDying;

    public void Clear()
    {
        if (!HasCleared()) Object.Destroy();
    }

    protected override void OnCreate()
    {
        if (Existing is { } other && other != this) Object.Destroy();
        else SingletonStatic<UIRoot>.SetInstance(this);
    }

    /// <summary>Lets the player close windows with the Escape key. The Enter key also closes windows that only show a message.</summary>
    protected override void OnFrame()
    {
        // The key that ends text input must not close the window as well, unless the text field is empty.
        var wasTyping = isTyping;
        isTyping = World.Input.Focus is not null;
        var hasNoText = World.Input.Focus is InputField { Value.Length: 0 } field && field.Object.GetAbove<UIPopWindow>() is not null
            && World.Input.Frame.KeyStrokes.Contains(Key.Escape)
            // Ignore the repeated keystrokes of a held key.
            && World.Input.WasPressed(Key.Escape);
        // If Escape is pressed while a window is opening, it takes effect as soon as the window is ready.
        isEscapePending = hasNoText || (!wasTyping && !isTyping && (isEscapePending || World.Input.WasPressed(Key.Escape)));
        if (!hasNoText && (wasTyping || isTyping)) return;
        var isOpening = Front is { Object.IsActiveInTree: true } front && !front.IsShowOver();
        if (isEscapePending && Front == seen && !isOpening)
        {
            isEscapePending = false;
            Press(Key.Escape, World.FindAll<Button>().FindLast(button => button.IsWayOut && CanPress(button)));
        }
        else if (World.Input.WasPressed(Key.Enter)
            && Front is { IsNotice: true } notice && notice.Object.GetAllBelow<Button>().FindAll(CanPress) is [.., var last] all
            && all.TrueForAll(button => button.IsWayOut))
            Press(Key.Enter, last);

        void Press(Key key, Button? button)
        {
            if (button is null) return;
            World.Input.MarkHandled(key);
            button.Invoke();
        }

        static bool CanPress(Button button) => ButtonSearch.GetPressObstacle(button.Object) is null;
    }

    /// <summary>Places the dark background behind the front window.</summary>
    protected override void OnAfterFrame()
    {
        seen = Front;
        World.Input.IsCoveredByWindow = seen is not null;
        if (seen?.Object is not { } front)
        {
            m_Mask.Hide();
            return;
        }
        m_Mask.Object.SetParent(front.Parent);
        var (place, now) = (front.Parent == m_Pop && front.Get<UISubPopWindow>() is null ? 0 : front.ChildIndex, m_Mask.Object.ChildIndex);
        m_Mask.Object.ChildIndex = now < place ? place - 1 : place;
        m_Mask.Show();
    }

    private static UIPopWindow? FindNewestWindow(SceneObject? layer)
    {
        for (var i = layer?.Children.Count - 1 ?? -1; i >= 0; i--)
            // Skip sub-windows that let the player use the window below them.
            if (layer!.Children[i].Get<UIPopWindow>() is { IsLeaving: false } window and not UISubPopWindow { HasVeil: false })
                return window;
        return null;
    }
}
