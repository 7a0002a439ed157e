using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>Makes an avatar walk in a circle around the center of the park.</summary>
public sealed class Walker : Component
{
    private float turn;

    public float Distance { get; set; } = 8;

    /// <summary>Where on the circle the avatar starts, in degrees.</summary>
    public float Start { get; set; }

    /// <summary>
    /// The avatar's speed in units per second. With a negative speed, they walk in the opposite direction, and with 0 they stand still.
    /// </summary>
    public float Speed { get; set; } = 1.5f;

    public List<SceneObject> Legs { get; set; } = [];

    public List<SceneObject> Arms { get; set; } = [];

    protected override void OnStart()
    {
        turn = Start;
        Place();
    }

    protected override void OnFrame()
    {
        if (Speed == 0) return;
        turn += Speed / Distance * Angle.ToDegrees * World.Time.Delta;
        Place();
        var swing = 32 * (float)Math.Sin(World.Time.Now * 6 * MathF.Abs(Speed) / 1.5f + Start);
        Swing(Legs, swing);
        Swing(Arms, -swing);
    }

    private static void Swing(List<SceneObject> limbs, float angle)
    {
        for (var i = 0; i < limbs.Count; i++) limbs[i].Transform.LocalRotation = Angle.ToRotation(i == 0 ? angle : -angle, 0, 0);
    }

    private void Place()
    {
        var (sin, cos) = MathF.SinCos(turn * Angle.ToRadians);
        Transform.Position = new Vector3(sin * Distance, 0, cos * Distance);
        Transform.Rotation = Angle.Yaw(turn + (Speed < 0 ? -90 : 90));
    }
}
