namespace Client;

/// <summary>The base of things that ask for their place all the time.</summary>
public abstract class AdvanceComponent : Component
{
    private UIRect? rectTrans;

    public Transform Trans => Transform;

    public UIRect? RectTrans => rectTrans ??= Get<UIRect>();
}
