/*
 * Moves a camera rig in two parts: the rig holds the place and direction, and the arm holds a
 * local offset for the distance of the view. The methods for the modes pass a target pose to
 * CameraTweenTo, and OnFrame blends towards it until it is reached. A drag writes the rig's
 * rotation directly, while the bathroom view sets the pose at once and ends a running blend.
 * OnCreate has to run first, because it records the normal direction and the lens that the other
 * methods rely on.
 */
namespace Client;

/// <summary>
/// The camera in the dog's home. It switches between distant and close views, and players can turn it around the dog by dragging.
/// </summary>
[RunsAt(RunsAtAttribute.Camera)]
public sealed class PetHomeCameraController : SingletonOnce<PetHomeCameraController>
{
    private const float ViewTime = 0.2f;
    private const float YawPerScreen = 720;
    private const float PitchPerScreen = 360;
    private const float WideScreen = 16f / 9;

    private static readonly Vector3 BathroomAngles = new(18.6f, 0, 0);

    public Camera mainCamera;
    public SceneObject tpCameraPosObj;
    public SceneObject tpCameraRotationObj;
    public Vector3 ObserveViewPos = new(0, 0, -3.2f);
    public Vector3 InteractViewPos = new(0, 0, -1.25f);
    public Vector3 SpWelcomeViewPos = new(0, 0.577f, -0.793f);
    public Vector3 SpWelcomeEulerVec = new(10, 0, 0);
    public Vector3 BathroomViewPos = new(11.5f, -0.3f, 0.4f);

    private GameInputs? inputs;
    private bool isRotatingCamera;
    private float rotateBeginX;
    private float rotateBeginY;
    private Quaternion cameraNormalRot;
    private Quaternion specialWelcomeRot;
    private float defaultSlope;
    private bool isTween;
    private float tweenDuration;
    private float tweenTimer;
    private (Vector3 Place, Quaternion Turn, Vector3 View) tweenStart;
    private (Vector3 Place, Quaternion Turn, Vector3 View) tweenEnd;

    private Transform Rig => tpCameraPosObj.Transform;

    private Transform Arm => tpCameraRotationObj.Transform;

    /// <summary>
    /// Starts from the pose of this moment, so a call during a running blend continues from there
    /// and replaces the old target.
    /// </summary>
    public void CameraTweenTo(Vector3 targetPos, Vector3 targetViewPos, Quaternion targetRot, float duration)
    {
        tweenStart = (Rig.Position, Rig.Rotation, Arm.LocalPosition);
        tweenEnd = (targetPos, targetRot, targetViewPos);
        (tweenDuration, tweenTimer, isTween) = (duration, 0, true);
    }

    public void EnterObserveMode() => CameraTweenTo(Vector3.Zero, ObserveViewPos, cameraNormalRot, ViewTime);

    /// <summary>
    /// Moves the camera close to the dog. If the player turned the camera during the dog's greeting, its direction stays the same.
    /// </summary>
    public void EnterInteractMode()
    {
        // The direction counts as the player's choice only after the welcome blend has ended,
        // because during a blend the rig differs from its target anyway. A difference of up to 1
        // doesn't count.
        var isTurned = !isTween && tweenEnd.View == SpWelcomeViewPos && Angle.GetAngleBetween(Rig.Rotation, tweenEnd.Turn) > 1;
        CameraTweenTo(Vector3.Zero, InteractViewPos, isTurned ? Rig.Rotation : cameraNormalRot, ViewTime);
    }

    public void EnterInteractMode(Vector3 dogPosition) => CameraTweenTo(dogPosition, InteractViewPos, cameraNormalRot, ViewTime);

    public void EnterSpWelcomeMode() => CameraTweenTo(Vector3.Zero, SpWelcomeViewPos, specialWelcomeRot, ViewTime);

    public void SetBathRoomView(bool isBathroom)
    {
        // Stop the current camera movement, because it would end in the wrong room.
        isTween = false;
        if (isBathroom) Arm.LocalPosition = ObserveViewPos;
        Rig.Position = isBathroom ? BathroomViewPos : Vector3.Zero;
        Rig.LocalAngles = isBathroom ? BathroomAngles : Angle.ToAngles(cameraNormalRot);
    }

    /// <summary>Turns the camera while the player drags. Returns false if they aren't dragging.</summary>
    public bool CameraRotateForNewControl(float minPitch, float maxPitch)
    {
        // This also covers missing inputs. Ending the drag here makes the next drag take a new
        // starting direction.
        if (inputs is not { rotateTouchID: >= 0 })
        {
            StopCameraRotateControl();
            return false;
        }
        var angles = Rig.Angles;
        // Turns an angle such as 350 into -10, so that the pitch can be compared with limits on
        // both sides of 0.
        var (pitch, yaw) = (Angle.GetShortestTurn(0, angles.X), angles.Y);
        if (!isRotatingCamera) (isRotatingCamera, rotateBeginX, rotateBeginY) = (true, yaw, pitch);
        var screen = World.Surface.Size;
        // The drag is measured from the direction at its start, not from the last frame. Dragging
        // over half the screen width turns the camera by 360.
        var targetYaw = rotateBeginX + inputs.look.X / screen.X * YawPerScreen;
        var targetPitch = Math.Clamp(rotateBeginY + inputs.look.Y / screen.Y * PitchPerScreen, minPitch, maxPitch);
        var delta = World.Time.Delta;
        // The yaw takes the shorter way: from 350 to 10 it turns by 20, not back by 340. With a
        // width of 1920 and a frame of 1/60 second, the factor 32 is cut to 1, so the yaw reaches
        // its target in that frame.
        Rig.Rotation = Angle.ToRotation(
            Maths.Lerp(pitch, targetPitch, delta * screen.Y),
            yaw + Angle.GetShortestTurn(yaw, targetYaw) * Math.Clamp(delta * screen.X, 0, 1),
            0);
        return true;
    }

    public void StopCameraRotateControl() => isRotatingCamera = false;

    protected override void OnCreate()
    {
        base.OnCreate();
        // Must be read before anything turns the rig, because the normal views return to this
        // direction.
        cameraNormalRot = Rig.Rotation;
        specialWelcomeRot = Angle.ToRotation(SpWelcomeEulerVec);
        // Half the height of the view at distance 1. FitRoomWidth scales this and not the angle,
        // because the visible size grows with the tangent.
        defaultSlope = MathF.Tan(mainCamera.FieldOfView / 2 * Angle.ToRadians);
    }

    protected override void OnStart() => inputs = Get<GameInputs>();

    protected override void OnFrame()
    {
        // Runs even without a blend, so that a resized window takes effect.
        FitRoomWidth();
        if (!isTween) return;
        tweenTimer += World.Time.Delta;
        var share = Math.Clamp(tweenTimer / tweenDuration, 0, 1);
        Rig.Position = Maths.Lerp(tweenStart.Place, tweenEnd.Place, share);
        Rig.Rotation = Quaternion.Slerp(tweenStart.Turn, tweenEnd.Turn, share);
        Arm.LocalPosition = Maths.Lerp(tweenStart.View, tweenEnd.View, share);
        isTween = share < 1;
    }

    /// <summary>Widens the field of view in narrow windows, so that players can see all three dogs that they may adopt.</summary>
    private void FitRoomWidth()
    {
        var screen = World.Surface.Size;
        // Keeps the width that is visible at 16:9. At 1024 x 768 the factor is 16/9 * 768/1024 =
        // 1.33; at 16:9 or wider it is 1.
        mainCamera.FieldOfView = mainCamera.GetFieldOfView(defaultSlope * Math.Max(1, WideScreen * screen.Y / screen.X));
    }
}
