namespace Client;

/// <summary>Puts the player wherever they click; for those who build the game.</summary>
public sealed class DebugMove : UIPopWindow
{
    private const float Reach = 1000;

    public void OnTouch()
    {
        if (World.Visuals.Main is not { } camera || GameManager.Instance.selfPlayer is not { } self) return;
        var (origin, direction) = camera.RayThrough(World.Input.Position);
        if (World.Physics.Raycast(origin, direction, out var hit, Reach, LayerMask.Of("Ignore Raycast").Without()))
            self.ForceSetPosition(hit.Point);
    }
}
