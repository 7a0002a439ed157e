namespace Client;

/// <summary>Base class for components that often use their object's transform.</summary>
public abstract class AdvanceComponent : Component
{
    private UIRect? rectTrans;

    public Transform Trans => Transform;

    public UIRect? RectTrans => rectTrans ??= Get<UIRect>();
}
