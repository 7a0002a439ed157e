/*
 * Fits the camera to the screen's shape once, in OnCreate, and remembers the resulting pose.
 * SetGiftPos then switches between that pose and the one of _GiftTrans, so it relies on OnCreate
 * having run.
 */
namespace Client;

/// <summary>The camera in Bomb Cat. It shows the whole table, or only the cats while gifts are being thrown.</summary>
public sealed class SubGameBombCatCameraControl : Component
{
    private const float _InitialAspectRatio = 0.5625f;
    private const float _TargetAspectRatio = 0.4864865f;

    public SceneObject _GiftTrans;
    public SceneObject _CamerTrans;
    public float _InitialCameraHeight = 7;
    public float _InitialCameraZ = -5.53f;
    public float _TargetCameraHeight = 7.98f;
    public float _TargetCameraZ = -6.35f;

    private Vector3 _CameraPos;
    private Quaternion rotation;

    public void SetGiftPos(bool showsGifts)
    {
        var camera = _CamerTrans.Transform;
        (camera.Position, camera.Rotation) = showsGifts
            ? (_GiftTrans.Transform.Position, _GiftTrans.Transform.Rotation)
            : (_CameraPos, rotation);
        // BoardView is switched off while the gifts are shown and on again for the table.
        _CamerTrans.Get<BoardView>()?.Enabled = !showsGifts;
    }

    protected override void OnCreate()
    {
        var screen = World.Surface.Size;
        // The share is 0 at the wider aspect ratio and 1 at the narrower one. Halfway, at about
        // 0.5245, the camera is at height 7.49 and Z -5.94, so narrower screens get a higher
        // camera that is further back.
        var share = Maths.InverseLerp(_InitialAspectRatio, _TargetAspectRatio, screen.X / screen.Y);
        var camera = _CamerTrans.Transform;
        camera.LocalPosition = new Vector3(
            0, Maths.Lerp(_InitialCameraHeight, _TargetCameraHeight, share), Maths.Lerp(_InitialCameraZ, _TargetCameraZ, share));
        (_CameraPos, rotation) = (camera.Position, camera.Rotation);
    }
}
