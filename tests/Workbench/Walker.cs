using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>Makes an avatar walk in a circle around the centre of the park.</summary>
public sealed class Walker : Component
{
    private float angle;

    public float CircleRadius { get; set; } = 8;

    /// <summary>Where on the circle the avatar starts, in degrees.</summary>
    public float StartAngle { get; set; }

    /// <summary>The avatar's speed in units per second. A negative speed reverses the direction.</summary>
    public float Speed { get; set; } = 1.5f;

    public List<SceneObject> Legs { get; set; } = [];

    public List<SceneObject> Arms { get; set; } = [];

    protected override void OnStart()
    {
        angle = StartAngle;
        UpdatePosition();
    }

    protected override void OnFrame()
    {
        if (Speed == 0) return;
        angle += Speed / CircleRadius * Angle.ToDegrees * World.Time.Delta;
        UpdatePosition();
        var swing = 32 * (float)Math.Sin(World.Time.Now * 6 * MathF.Abs(Speed) / 1.5f + StartAngle);
        SwingLimbs(Legs, swing);
        SwingLimbs(Arms, -swing);
    }

    private static void SwingLimbs(List<SceneObject> limbs, float limbAngle)
    {
        for (var i = 0; i < limbs.Count; i++) limbs[i].Transform.LocalRotation = Angle.ToRotation(i == 0 ? limbAngle : -limbAngle, 0, 0);
    }

    private void UpdatePosition()
    {
        var (sin, cos) = MathF.SinCos(angle * Angle.ToRadians);
        Transform.Position = new Vector3(sin * CircleRadius, 0, cos * CircleRadius);
        Transform.Rotation = Angle.YawToRotation(angle + (Speed < 0 ? -90 : 90));
    }
}
