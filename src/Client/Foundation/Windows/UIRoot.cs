namespace Client;

/// <summary>Holds all windows on their layers, and puts the one dark mask where it belongs.</summary>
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
    public SceneObject? m_Effect;

    /// <summary>Here notices stand below each other.</summary>
    public SceneObject? m_Notices;
    public SceneObject? BulletComment;
    public SceneObject? m_ChangeSceneLoading;
    public UIRootMask m_Mask;
    public SceneObject? m_TouchBlocker;
    public Camera uiCamera;

    private bool isTyping;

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

    public void AddChildToPopNode(UIBase node)
    {
        m_Mask.Show();
        m_Mask.Object.SetParent(m_Pop);
        node.Object.SetParent(m_Pop);
        m_Mask.Object.ChildIndex = 0;
        m_Mask.SetShowPlace(UIRootMask.ShowPlace.PopUI);
    }

    public void AddChildToMsgNode(UIBase node)
    {
        m_Mask.Show();
        m_Mask.Object.SetParent(m_MsgBox);
        m_Mask.Object.ChildIndex = int.MaxValue;
        node.Object.SetParent(m_MsgBox);
        m_Mask.SetShowPlace(UIRootMask.ShowPlace.MsgUI);
    }

    public void AddChildToCurrentPopNode(UISubPopWindow window)
    {
        if (UIManager.Instance.m_TopPopWindow is not { } visible)
        {
            AddChildToPopNode(window);
            return;
        }
        visible.AddSubWindow(window);
        m_Mask.Show();
        m_Mask.Object.SetParent(m_Pop);
        m_Mask.Object.ChildIndex = int.MaxValue;
        window.Object.SetParent(m_Pop);
        m_Mask.SetShowPlace(UIRootMask.ShowPlace.PopUI);
    }

    /// <summary>Puts the mask directly below a window's newest sub window.</summary>
    public void SetMaskToCurrentPopNode(UIPopWindow window)
    {
        // A message that stands above all pop windows keeps the mask.
        if (m_Mask.Object.Parent != m_Pop || window.GetSubWinows().FindLast(sub => sub.WantsMask) is not { } newest) return;
        PutMaskBelow(newest.Object);
        m_Mask.SetShowPlace(UIRootMask.ShowPlace.PopUI);
    }

    /// <summary>Moves the mask on when a window closes, and away with the last one.</summary>
    public void RemoveChild(UIBase.UIType uitype)
    {
        // Windows that are on their way out themselves no longer count: several may go at once.
        var layer = m_Mask.Object.Parent;
        if (uitype == UIBase.UIType.SubPopWindow && layer == m_Pop)
        {
            PutMaskInPopLayer();
        }
        else if (uitype == UIBase.UIType.MsgBox && layer is not null && layer == m_MsgBox)
        {
            if (Newest(layer) is { } next) PutMaskBelow(next);
            else if (m_Pop is { Children.Count: > 0 }) PutMaskInPopLayer();
        }
        if (Newest(m_Pop) is not null || Newest(m_MsgBox) is not null) return;
        m_Mask.Hide();
        m_Mask.SetShowPlace(UIRootMask.ShowPlace.None);
    }

    /// <summary>Parks the mask outside all layers, out of sight.</summary>
    public void ResetMask()
    {
        m_Mask.Object.SetParent(Object);
        m_Mask.Object.IsActive = false;
        m_Mask.SetShowPlace(UIRootMask.ShowPlace.None);
    }

    public void AddBarrageNode(SceneObject? node)
    {
        if (m_Barrage is null) LogUtil.LogDebug("UIRoot AddBarrageNode m_Barrage is null...");
        else if (node is null) LogUtil.LogDebug("UIRoot AddBarrageNode node is null...");
        else node.SetParent(m_Barrage);
    }

    public void ShowMask() => m_Mask.Show();

    public void HideMask() => m_Mask.Hide();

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

    protected override void OnFrame()
    {
        // The key that ends typing belongs to the text as well.
        var types = isTyping;
        isTyping = World.Input.Focus is not null;
        if (types || isTyping || !World.Input.WasPressed(Key.Escape)) return;
        if (m_Mask.IsShown) m_Mask.OnEscape();
        else if (World.FindAll<IHasWayOut>().LastOrDefault() is { } busy) busy.LeaveByKey();
        else EventDispatcher.Instance.DispatchEvent(EventType.LeavePressed);
    }

    private static SceneObject? Newest(SceneObject? layer)
    {
        for (var i = layer?.Children.Count - 1 ?? -1; i >= 0; i--)
            if (layer!.Children[i].Get<UIPopWindow>() is { WantsMask: true }) return layer.Children[i];
        return null;
    }

    /// <summary>Below the newest sub window of the pop window that is seen, else below them all.</summary>
    private void PutMaskInPopLayer()
    {
        m_Mask.Object.SetParent(m_Pop);
        if (UIManager.Instance.m_TopPopWindow?.GetSubWinows().FindLast(sub => sub.WantsMask) is { } newest) PutMaskBelow(newest.Object);
        else m_Mask.Object.ChildIndex = 0;
        m_Mask.SetShowPlace(UIRootMask.ShowPlace.PopUI);
    }

    private void PutMaskBelow(SceneObject window)
    {
        var place = window.ChildIndex;
        m_Mask.Object.ChildIndex = m_Mask.Object.ChildIndex < place ? place - 1 : place;
    }
}
