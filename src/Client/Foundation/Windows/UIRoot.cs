namespace Client;

/// <summary>
/// Holds all windows on their layers. Which one is in front follows from them, and so do the dark behind it and what the
/// keys do.
/// </summary>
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

    /// <summary>What the player writes stays in front of all that the game opens meanwhile, and goes along to the next scene.</summary>
    public SceneObject? letters;
    public SceneObject? m_Effect;

    /// <summary>Here notices stand below each other.</summary>
    public SceneObject? m_Notices;
    public SceneObject? BulletComment;
    public SceneObject? m_ChangeSceneLoading;
    public UIRootMask m_Mask;
    public SceneObject? m_TouchBlocker;
    public Camera uiCamera;

    private bool isTyping;
    private bool wantsOut;

    /// <summary>What was in front in the last picture.</summary>
    private UIPopWindow? seen;

    public static UIRoot Instance
    {
        get
        {
            if (SingletonStatic<UIRoot>.Held is { IsAlive: true, Object.IsDying: false } held) return held;
            // One that is about to go must not be taken again.
            var found = World.Current.FindAll<UIRoot>().Find(root => !root.Object.IsDying)
                ?? ResourceManager.Instance.LoadSceneObject(Template)?.Get<UIRoot>()
                ?? throw new InvalidOperationException($"The windows' root is missing at {Template}.");
            found.Object.SurvivesScenes = true;
            SingletonStatic<UIRoot>.SetInstance(found);
            return found;
        }
    }

    /// <summary>The root when there is one; it is not made for the asking.</summary>
    public static UIRoot? Existing => SingletonStatic<UIRoot>.Held is { IsAlive: true, Object.IsDying: false } held ? held : null;

    /// <summary>
    /// What stands before the world and takes all input: the newest message, else the newest window. None when the world
    /// can be used.
    /// </summary>
    public static UIPopWindow? Front =>
        Existing is { } root && (Newest(root.m_MsgBox) ?? Newest(root.letters) ?? Newest(root.m_Pop)) is { HasVeil: true } front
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

    /// <summary>
    /// The Escape key presses the way out that a finger could press. Enter does, too, in a notice that has nothing else to press.
    /// </summary>
    protected override void OnFrame()
    {
        // The key that ends typing belongs to the text as well; where a window's field has none, it ends the window.
        var types = isTyping;
        isTyping = World.Input.Focus is not null;
        var hasNoText = World.Input.Focus is InputField { Value.Length: 0 } field && field.Object.GetAbove<UIPopWindow>() is not null
            && World.Input.Frame.Strokes.Contains(Key.Escape)
            // Held on, it may have dropped what was being composed.
            && World.Input.WasPressed(Key.Escape);
        // A window that is just opening takes the key as soon as it is there.
        wantsOut = hasNoText || (!types && !isTyping && (wantsOut || World.Input.WasPressed(Key.Escape)));
        if (!hasNoText && (types || isTyping)) return;
        var isOpening = Front is { Object.IsActiveInTree: true } front && !front.IsShowOver();
        if (wantsOut && Front == seen && !isOpening)
        {
            wantsOut = false;
            Press(Key.Escape, World.FindAll<Button>().FindLast(button => button.IsWayOut && CanPress(button)));
        }
        else if (World.Input.WasPressed(Key.Enter)
            && Front is { IsNotice: true } notice && notice.Object.GetAllBelow<Button>().FindAll(CanPress) is [.., var last] all
            && all.TrueForAll(button => button.IsWayOut))
            Press(Key.Enter, last);

        void Press(Key key, Button? button)
        {
            if (button is null) return;
            World.Input.Take(key);
            button.Invoke();
        }

        static bool CanPress(Button button) => ButtonSearch.WhyNot(button.Object) is null;
    }

    /// <summary>
    /// Puts the dark behind what is in front. Of the pop windows only one is seen at a time, so there it may lie below them
    /// all.
    /// </summary>
    protected override void OnAfterFrame()
    {
        seen = Front;
        World.Input.IsCovered = seen is not null;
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

    private static UIPopWindow? Newest(SceneObject? layer)
    {
        for (var i = layer?.Children.Count - 1 ?? -1; i >= 0; i--)
            // What only stands beside another window leaves that one to the player.
            if (layer!.Children[i].Get<UIPopWindow>() is { IsLeaving: false } window and not UISubPopWindow { HasVeil: false })
                return window;
        return null;
    }
}
