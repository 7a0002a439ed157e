namespace Client;

/// <summary>Lets the camera follow the plane and the falling box while the player waits for a treasure box.</summary>
public sealed partial class JewelBox
{
    /// <summary>Height below which the camera looks at the box instead of the plane, in units above the ground.</summary>
    private const float BoxViewHeight = 9;

    /// <summary>Degrees by which the camera aims below the plane or box, to keep the ground in view.</summary>
    private const float Margin = 12;
    private const float MaxPitch = 30;
    private const float WatchRange = 4;

    private Action? landed;

    /// <summary>Lets the camera follow the box until it lands.</summary>
    /// <param name="onLanded">Runs after the landing, unless the player has walked away or turned the camera.</param>
    internal void WatchFall(Action onLanded)
    {
        if (status != Status.Landed) landed = onLanded;
    }

    private void LookUp()
    {
        if (GameManager.Instance.selfPlayer is not { } self || CameraController.Instance is not { WasDraggedRecently: false } camera
            || GetPlayerDistance(fallPos) > WatchRange)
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
