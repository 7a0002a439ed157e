using System.Numerics;

namespace Engine;

/// <summary>
/// The outermost rectangle of windows: it always fills the surface. Seen by the windows' camera it is 10 units of the
/// world high, so that world positions below it mean something.
/// </summary>
public sealed class UICanvas : Component
{
    public const float WorldHeight = 10;

    /// <summary>Higher ones are drawn over lower ones.</summary>
    public int Order { get; set; }

    internal UIRect Rect { get; private set; } = null!;

    protected override void OnCreate()
    {
        Rect = Object.Get<UIRect>() ?? Object.Add<UIRect>();
        Rect.At = Anchor.Fill;
    }

    protected override void OnEnable() => World.Ui.Add(this);

    protected override void OnDisable() => World.Ui.Remove(this);

    internal void Layout(Vector2 surface)
    {
        Rect.Place(surface);
        Transform.LocalPosition = default;
        Transform.LocalScale = new Vector3(WorldHeight / surface.Y);
    }
}
