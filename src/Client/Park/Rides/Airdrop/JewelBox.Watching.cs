namespace Client;

/// <summary>Whoever comes before the box does looks up to its plane, and then down with the box.</summary>
public sealed partial class JewelBox
{
    /// <summary>So far above the ground the box comes into view.</summary>
    private const float Low = 9;

    /// <summary>So many degrees below the middle of the picture the ground stays in it.</summary>
    private const float Margin = 12;
    private const float Steepest = 30;
    private const float Near = 4;

    private Action? landed;

    /// <param name="then">Runs when the box is down, if the player has waited for it.</param>
    internal void ShowFall(Action then)
    {
        if (status != Status.Landed) landed = then;
    }

    private void LookUp()
    {
        if (GameManager.Instance.selfPlayer is not { } self || CameraController.Instance is not { WasDraggedRecently: false } camera
            || DistanceTo(fallPos) > Near)
        {
            landed = null;
            return;
        }
        var isNear = Transform.Position.Y - fallPos.Y < Low;
        var seen = !isNear && World.FindFirst<JewelPlane>() is { } plane ? plane.Transform : Transform;
        var way = seen.Position - self.Transform.Position;
        var height = MathF.Atan2(way.Y, (way with { Y = 0 }).Length()) * Angle.ToDegrees;
        camera.TurnSlowly(way with { Y = 0 }, -Math.Clamp(height - Margin, 0, Steepest));
    }
}
