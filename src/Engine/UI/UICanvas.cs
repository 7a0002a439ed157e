using System.Numerics;

namespace Engine;

/// <summary>The root object of a part of the UI. It fills the surface, and is 10 units high in the world.</summary>
public sealed class UICanvas : Component
{
    public const float WorldHeight = 10;

    /// <summary>The drawing order. Canvases with higher numbers cover those with lower ones.</summary>
    public int Order { get; set; }

    internal UIRect Rect { get; private set; } = null!;

    protected override void OnCreate()
    {
        Rect = Object.Get<UIRect>() ?? Object.Add<UIRect>();
        Rect.At = Anchor.Fill;
    }

    protected override void OnEnable() => World.Ui.Add(this);

    protected override void OnDisable() => World.Ui.Remove(this);

    internal void UpdateLayout(Vector2 surfaceSize)
    {
        Rect.PlaceByAnchor(surfaceSize);
        Transform.LocalPosition = default;
        Transform.LocalScale = new Vector3(WorldHeight / surfaceSize.Y);
    }
}
