using System.Numerics;

namespace Engine;

/// <summary>
/// Another place for the rectangle on its object while the surface is wider than high. What is not said here stays as the
/// rectangle has it.
/// </summary>
public sealed class WidePlace : Component
{
    public Anchor? At { get; set; }

    public Vector2? Size { get; set; }

    public Vector2? Offset { get; set; }

    protected override void OnEnable()
    {
        World.Surface.Changed += Apply;
        Apply();
    }

    protected override void OnDisable() => World.Surface.Changed -= Apply;

    private void Apply() => Get<UIRect>()?.Wide = World.Surface.IsWide ? this : null;
}
