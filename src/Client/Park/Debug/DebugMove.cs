namespace Client;

/// <summary>A debug window that moves the player to wherever they click.</summary>
public sealed class DebugMove : UIPopWindow
{
    private const float Reach = 1000;

    public void OnTouch()
    {
        if (World.Visuals.MainCamera is not { } camera || GameManager.Instance.selfPlayer is not { } self) return;
        var (origin, direction) = camera.GetRayThrough(World.Input.PointerPosition);
        if (World.Physics.Raycast(origin, direction, out var hit, Reach, LayerMask.FromNames("Ignore Raycast").Invert()))
            self.ForceSetPosition(hit.Point);
    }
}
