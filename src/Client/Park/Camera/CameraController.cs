using System.Collections;

namespace Client;

/// <summary>The camera that follows the player. Players turn it by dragging.</summary>
[RunsAt(RunsAtAttribute.Camera)]
public sealed partial class CameraController : SingletonOnce<CameraController>
{
    private const float CAMERA_OFFSETY = 1.5f;
    private const float cameraDefaultDistance = 6;
    private const float NearestDistance = 2.5f;
    private const float FarthestDistance = 12;

    // Height of the point that the camera looks at during a couple's ceremony, in units.
    private const float CoupleHeight = 1.05f;
    private const float CoupleDistance = 3.4f;

    /// <summary>How fast the camera turns by itself, as a share of the remaining angle per second.</summary>
    private const float TurnRate = 1.4f;
    private const double RecentDragTime = 3;

    public Camera mainCamera;
    public SceneObject tpCameraPosObj;
    public SceneObject tpCameraRotationObj;
    public SceneObject? tdPrisonViewPos;
    public SceneObject? tdPrisonViewRotation;
    public float TopClamp = 70;
    public float BottomClamp = -45;

    private GameInputs? inputs;
    private float targetYaw;
    private float targetPitch;
    private float rotateBeginX;
    private float rotateBeginY;
    private bool isRotatingCamera;

    /// <summary>How far the player had already dragged when the camera turned by itself. This part of the drag no longer counts.</summary>
    private Vector2 ignoredDrag;

    private double lastDrag = -RecentDragTime;
    private float? goalYaw;
    private float? goalPitch;
    private SceneObject? flight;
    private CoupleCeremony? shownCeremony;
    private float CameraDistance = cameraDefaultDistance;
    private SceneObject lastCameraParent;
    private WatchWhich watchWhich;
    private WatchWhich lastWatchWhich;

    public enum WatchWhich
    {
        SelfPlayer = 0,
        Gift = 1,
        PrisonThd = 2,
        Carriage = 3,
        Carousel = 4,
        GobangBoard = 5,
        WishEffect = 6,
        Duel = 7,
    }

    /// <summary>Whether the player has turned the camera in the last few seconds, and probably wants to keep that view.</summary>
    public bool WasDraggedRecently => World.Time.Now - lastDrag <= RecentDragTime;

    private Transform Pivot => tpCameraPosObj.Transform;

    /// <summary>Returns the point from which the distance to name tags is measured.</summary>
    public Vector3 GetCurrentCameraCenter() => watchWhich switch
    {
        WatchWhich.Carousel => mainCamera.Object.Parent!.Transform.Position,
        // During a carriage ride or a duel, the camera moves away from its usual pivot.
        WatchWhich.Carriage or WatchWhich.Duel => mainCamera.Transform.Position,
        WatchWhich.PrisonThd => tdPrisonViewPos!.Transform.Position,
        _ => Pivot.Position,
    };

    public void SetCameraDistance(float distance) => CameraDistance = distance;

    public void ResetCameraDistance() => SetCameraDistance(cameraDefaultDistance);

    /// <summary>
    /// Moves the camera closer to the player, or farther away if the distance is negative. This does nothing while the camera is attached
    /// to a ride.
    /// </summary>
    public void Zoom(float distance)
    {
        if (mainCamera.Object.Parent == tpCameraRotationObj)
            CameraDistance = Math.Clamp(CameraDistance - distance, NearestDistance, FarthestDistance);
    }

    public void ForceSetCameraRot(Quaternion rot)
    {
        goalYaw = null;
        Pivot.Rotation = rot;
        SetTargetAnglesFrom(Pivot);
        RestartDrag();
    }

    /// <summary>Turns the camera to a direction immediately.</summary>
    /// <param name="pitch">The camera's downward angle, in degrees.</param>
    public void LookForward(Vector3 forward, float pitch) => ForceSetCameraRot(Angle.Look(forward) * Angle.ToRotation(pitch, 0, 0));

    /// <summary>Places the camera behind the player, or in front of them if there is more room.</summary>
    public void AlignWithPlayer(Player player)
    {
        var (eyes, forward) = (player.Transform.Position + Vector3.UnitY * CAMERA_OFFSETY, player.Transform.Forward);
        LookForward(MeasureRoom(-forward) < MeasureRoom(forward) ? -forward : forward, Pivot.Angles.X);

        float MeasureRoom(Vector3 direction)
        {
            var hits = new List<Hit>();
            World.Physics.RaycastAll(eyes, direction, hits, CameraDistance, LayerMask.FromNames("Ignore Raycast").Invert());
            return hits.Where(hit => hit.Collider is not CapsuleCharacter).Select(hit => hit.Distance).DefaultIfEmpty(CameraDistance).Min();
        }
    }

    /// <summary>Makes the camera follow a flying object. Otherwise, the player would see it only from below.</summary>
    public void FollowFlyingObject(SceneObject flyingObject) => flight = flyingObject;

    public void StopFollowingFlyingObject() => flight = null;

    public void SetGobangGiftView(Vector3 playerForward) => LookForward(playerForward, 30);

    /// <summary>Shows a couple from the front and close up until their ceremony ends.</summary>
    public void SetCameraCpView(CoupleCeremony ceremony)
    {
        shownCeremony = ceremony;
        LookForward(Vector3.UnitZ, 15);
    }

    public void SetEliminateView(Vector3 playerForward) => LookForward(playerForward, 15);

    /// <summary>Turns the camera slowly to a direction, unless the player turns it themselves.</summary>
    /// <param name="pitch">The camera's final downward angle in degrees, or null to keep the current one.</param>
    public void TurnSlowly(Vector3 direction, float? pitch = null) =>
        (goalYaw, goalPitch) = (Angle.ToAngles(Angle.Look(direction)).Y, pitch);

    /// <summary>Turns the camera so that players who stand side by side don't hide each other.</summary>
    /// <param name="playersForward">The direction in which the players are facing.</param>
    public void ShowPlayersSideBySide(Vector3 playersForward)
    {
        if (WasDraggedRecently) return;
        var share = Vector3.Dot(playersForward, Vector3.Normalize(mainCamera.Transform.Forward with { Y = 0 }));
        if (MathF.Abs(share) < 0.7f) TurnSlowly(share < 0 ? -playersForward : playersForward);
    }

    public void StopTurning() => (goalYaw, goalPitch) = (null, null);

    public void SetCameraMegaDropView(Vector3 playerForward) => LookForward(-playerForward, 15);

    public void SetCameraBoatingView(Vector3 boatForward) => LookForward(boatForward, 15);

    public void SetPopUpBucketView(Vector3 directionToCamera) => LookForward(-directionToCamera, 0);

    public void WatchPrison() => Ride(WatchWhich.PrisonThd, tdPrisonViewRotation, keepPosition: false);

    public void StopWatchingPrison()
    {
        if (TryEndSpecialView(WatchWhich.PrisonThd, keepPosition: false)) SetTargetAnglesFrom(Pivot);
    }

    public void WatchCarriage(SceneObject carriage) => Ride(WatchWhich.Carriage, carriage, keepPosition: false);

    public void EndWatchCarriage() => TryEndSpecialView(WatchWhich.Carriage, keepPosition: false);

    public void WatchCarouselSeat(Transform seat) => Ride(WatchWhich.Carousel, seat.Object, keepPosition: false);

    public void EndWatchCarouselSeat(Quaternion rot)
    {
        TryEndSpecialView(WatchWhich.Carousel, keepPosition: false);
        ForceSetCameraRot(rot);
    }

    public void WatchGobangBoard(Transform cameraHook)
    {
        Ride(WatchWhich.GobangBoard, cameraHook.Object, keepPosition: true);
        TweenToZero(0.3f);
    }

    public void EndWatchGobangBoard()
    {
        if (TryEndSpecialView(WatchWhich.GobangBoard, keepPosition: true)) TweenToZero(0.3f);
    }

    protected override void OnStart()
    {
        inputs = World.FindFirst<GameInputs>();
        lastCameraParent = tpCameraRotationObj;
        defaultFieldOfView = targetFieldOfView = mainCamera.FieldOfView;
        SetTargetAnglesFrom(Pivot);
    }

    protected override void OnAfterFrame()
    {
        // Don't follow a sinking boat down, because the boats around it would fill the picture.
        if (watchWhich is WatchWhich.SelfPlayer or WatchWhich.Gift
            && GameManager.Instance.selfPlayer is { OwnerBoat: not { IsDeath: true } } self)
            Pivot.Position = (flight.IsAlive() ? flight.Transform.Position : self.SeenPosition) + new Vector3(0, CAMERA_OFFSETY, 0);
        switch (watchWhich)
        {
            case WatchWhich.SelfPlayer when !TryTurnBackFromGift():
                if (CameraRotateForNewControl(tpCameraPosObj, BottomClamp, TopClamp)) (lastDrag, goalYaw) = (World.Time.Now, null);
                else TurnAutomatically();
                break;
            case WatchWhich.Gift:
                WatchGift();
                break;
            case WatchWhich.PrisonThd:
                CameraRotateForNewControl(tdPrisonViewPos!, 10, 60);
                break;
            case WatchWhich.WishEffect:
                UpdateWishView();
                break;
        }
        UpdateCameraDistance();
        TweenUpdate();
        mainCamera.Subject = watchWhich switch
        {
            WatchWhich.SelfPlayer or WatchWhich.Gift or WatchWhich.WishEffect or WatchWhich.Carriage =>
                GameManager.Instance.selfPlayer?.Object,
            // Follow the visible figure, because only the figure moves with the carousel horse.
            WatchWhich.Carousel => GameManager.Instance.selfPlayer?.avatarObject,
            WatchWhich.Duel => duelSubject,
            _ => null,
        };
        mainCamera.Carrier = GameManager.Instance.selfPlayer?.Carrier;
    }

    /// <summary>Turns the camera while the player drags it. Returns whether they are dragging.</summary>
    private bool CameraRotateForNewControl(SceneObject pivotObject, float minPitch, float maxPitch)
    {
        if (inputs is not { rotateTouchID: >= 0 })
        {
            (isRotatingCamera, ignoredDrag) = (false, default);
            return false;
        }
        if (!isRotatingCamera)
        {
            isRotatingCamera = true;
            SetTargetAnglesFrom(pivotObject.Transform);
            (rotateBeginX, rotateBeginY) = (targetYaw, targetPitch);
        }
        var way = (inputs.look - ignoredDrag) / World.Surface.Size;
        targetYaw = WrapAngle(rotateBeginX + way.X * 720);
        targetPitch = Math.Clamp(rotateBeginY + way.Y * 360, minPitch, maxPitch);
        pivotObject.Transform.Rotation = Angle.ToRotation(targetPitch, targetYaw, 0);
        ResetGiftTurnAngle();
        return true;
    }

    /// <summary>
    /// Continues the player's drag from the current view after the camera has turned by itself. Otherwise, the view would jump.
    /// </summary>
    private void RestartDrag() => (isRotatingCamera, ignoredDrag) = (false, inputs?.look ?? default);

    /// <summary>Turns the camera slowly to its target direction. On a moving boat or a guided walk, the target is straight ahead.</summary>
    private void TurnAutomatically()
    {
        if (GameManager.Instance.selfPlayer is { } self && !WasDraggedRecently)
        {
            if (self.OwnerBoat is { CurrentSpeed: not 0 } boat) goalYaw = boat.Transform.Angles.Y;
            else if (self.IsLed) TurnSlowly(self.Transform.Forward, pitch: 10);
        }
        if (goalYaw is not { } goal) return;
        var missing = Angle.GetShortestTurn(targetYaw, goal);
        var tilt = (goalPitch ?? targetPitch) - targetPitch;
        if (MathF.Abs(missing) + MathF.Abs(tilt) < 0.5f) (goalYaw, goalPitch) = (null, null);
        var share = MathF.Min(World.Time.Delta * TurnRate, 1);
        targetYaw += missing * share;
        targetPitch += tilt * share;
        Pivot.Rotation = Angle.ToRotation(targetPitch, targetYaw, 0);
    }

    /// <summary>
    /// Updates the distance between camera and player. A camera that looks up comes closer, so that it stays above the ground.
    /// </summary>
    private void UpdateCameraDistance()
    {
        var pitch = Angle.GetShortestTurn(0, Pivot.Angles.X);
        var reach = pitch < 0 ? CAMERA_OFFSETY / MathF.Sin(pitch * Angle.ToRadians) + 0.3f : -CameraDistance;
        var arm = new Vector3(0, 0, Math.Max(reach, -CameraDistance));
        if (shownCeremony is { HasEnded: false } couple)
        {
            var aside = couple.Middle + Vector3.UnitY * CoupleHeight - Pivot.Position;
            arm = Vector3.Transform(aside, Quaternion.Inverse(Pivot.Rotation)) + new Vector3(0, 0, MathF.Max(reach, -CoupleDistance));
        }
        tpCameraRotationObj.Transform.LocalPosition = arm;
    }

    private void SetTargetAnglesFrom(Transform pivot)
    {
        var angles = pivot.Angles;
        targetYaw = angles.Y;
        targetPitch = angles.X > 180 ? angles.X - 360 : angles.X;
    }

    private static float WrapAngle(float angle) => angle < -360 ? angle + 360 : angle > 360 ? angle - 360 : angle;

    private void Ride(WatchWhich view, SceneObject? cameraParent, bool keepPosition)
    {
        ClearLastWatchState();
        (lastWatchWhich, watchWhich) = (watchWhich, view);
        lastCameraParent = mainCamera.Object.Parent!;
        mainCamera.Object.SetParent(cameraParent, keepPosition);
    }

    /// <summary>Ends a special camera view. Returns whether the camera was moved back to its previous parent.</summary>
    private bool TryEndSpecialView(WatchWhich view, bool keepPosition)
    {
        if (watchWhich != view) return false;
        watchWhich = lastWatchWhich;
        if (mainCamera.Object.Parent == lastCameraParent) return false;
        mainCamera.Object.SetParent(lastCameraParent.IsAlive() ? lastCameraParent : tpCameraRotationObj, keepPosition);
        return true;
    }
}
