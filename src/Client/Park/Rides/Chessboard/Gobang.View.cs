namespace Client;

/// <summary>How the board is looked at from its two sides.</summary>
public sealed partial class Gobang
{
    private const float SideOffset = 0.26f;

    [NotASetting]
    public Vector3 OriginCameraViewPos { get; private set; }

    [NotASetting]
    public Quaternion OriginCameraViewRot { get; private set; }

    /// <summary>Turns the view to the side where the player sits, or from where they look on.</summary>
    public void SetCameraViewRot(Player player, bool isSpectator)
    {
        var isBlack = isSpectator ? StandsOnBlackSide() : player == BlackPlayer;
        CameraHook.Transform.LocalRotation = isBlack ? Angle.Yaw(180) * OriginCameraViewRot : OriginCameraViewRot;
        CameraHook.Transform.LocalPosition = OriginCameraViewPos + new Vector3(isBlack ? -SideOffset : SideOffset, 0, 0);
    }

    private bool StandsOnBlackSide()
    {
        if (World.Visuals.Main is not { } camera) return false;
        var way = (camera.Transform.Position - Transform.Position) with { Y = 0 };
        return Vector3.Dot(way, Transform.Right with { Y = 0 }) < 0;
    }
}
