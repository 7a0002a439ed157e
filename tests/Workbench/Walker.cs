using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>Walks around the middle of the park, swinging arms and legs.</summary>
public sealed class Walker : Component
{
    private float turn;

    public float Distance { get; set; } = 8;

    /// <summary>Degrees around the middle at the start.</summary>
    public float Start { get; set; }

    /// <summary>Units a second; below 0 the other way round, 0 to stand.</summary>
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
