using System.Numerics;

namespace Engine;

/// <summary>
/// Another place for the rectangle on its object while the surface is wider than high. What is not said here stays as the
/// rectangle has it.
/// </summary>
public sealed class WidePlace : Component
{
    private const float NoRoom = 4 / 3f;
    private const float FullRoom = 16 / 9f;

    public Anchor? At { get; set; }

    public Vector2? Size { get; set; }

    public Vector2? Offset { get; set; }

    /// <summary>How large the rectangle is shown where there is room beside a board: from 16:9 on.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>How large it is shown where there is least room: at 4:3.</summary>
    public float LeastScale { get; set; } = 1;

    /// <summary>
    /// How much larger it may get where a game made for wide screens is played on an upright one. A square one has no more room.
    /// </summary>
    public float MostGrowth { get; set; } = 1;

    protected override void OnEnable()
    {
        World.Surface.Changed += Apply;
        Apply();
    }

    protected override void OnDisable() => World.Surface.Changed -= Apply;

    private void Apply()
    {
        var surface = World.Surface;
        Get<UIRect>()?.Wide = surface.IsWide ? this : null;
        if (Scale == LeastScale && MostGrowth == 1) return;
        var room = Math.Clamp((surface.Width / surface.Height - NoRoom) / (FullRoom - NoRoom), 0, 1);
        Transform.LocalScale = new Vector3(float.Lerp(LeastScale, Scale, room) * Math.Clamp(surface.Growth / NoRoom, 1, MostGrowth));
    }
}
