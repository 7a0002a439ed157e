namespace Client;

/// <summary>The camera's view of a chessboard, from either side.</summary>
public sealed partial class Gobang
{
    private const float SideOffset = 0.26f;

    [NotASetting]
    public Vector3 OriginCameraViewPos { get; private set; }

    [NotASetting]
    public Quaternion OriginCameraViewRot { get; private set; }

    /// <summary>Chooses the side from which the camera sees the board. For spectators, the camera stays on its current side.</summary>
    public void SetCameraViewRot(Player player, bool isSpectator)
    {
        var isBlack = isSpectator ? IsCameraOnBlackSide() : player == BlackPlayer;
        CameraHook.Transform.LocalRotation = isBlack ? Angle.YawToRotation(180) * OriginCameraViewRot : OriginCameraViewRot;
        CameraHook.Transform.LocalPosition = OriginCameraViewPos + new Vector3(isBlack ? -SideOffset : SideOffset, 0, 0);
    }

    private bool IsCameraOnBlackSide()
    {
        if (World.Visuals.MainCamera is not { } camera) return false;
        var offset = (camera.Transform.Position - Transform.Position) with { Y = 0 };
        return Vector3.Dot(offset, Transform.Right with { Y = 0 }) < 0;
    }
}
