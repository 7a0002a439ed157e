namespace Client;

/// <summary>Turns the camera up to the plane, and down with the falling box, for players who wait for a treasure box.</summary>
public sealed partial class JewelBox
{
    /// <summary>Height below which the camera looks at the box instead of the plane, in units above the ground.</summary>
    private const float BoxViewHeight = 9;

    /// <summary>Degrees by which the camera points below the plane or box, so that the ground stays in the picture.</summary>
    private const float Margin = 12;
    private const float MaxPitch = 30;
    private const float WatchRange = 4;

    private Action? landed;

    /// <param name="onLanded">Runs when the box has landed, if the player has waited for it.</param>
    internal void WatchFall(Action onLanded)
    {
        if (status != Status.Landed) landed = onLanded;
    }

    private void LookUp()
    {
        if (GameManager.Instance.selfPlayer is not { } self || CameraController.Instance is not { WasDraggedRecently: false } camera
            || DistanceTo(fallPos) > WatchRange)
        {
            landed = null;
            return;
        }
        var isNear = Transform.Position.Y - fallPos.Y < BoxViewHeight;
        var seen = !isNear && World.FindFirst<JewelPlane>() is { } plane ? plane.Transform : Transform;
        var way = seen.Position - self.Transform.Position;
        var height = MathF.Atan2(way.Y, (way with { Y = 0 }).Length()) * Angle.ToDegrees;
        camera.TurnSlowly(way with { Y = 0 }, -Math.Clamp(height - Margin, 0, MaxPitch));
    }
}
