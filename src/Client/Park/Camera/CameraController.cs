using System.Collections;

namespace Client;

/// <summary>The camera behind the player: it follows, and turns where the player drags it.</summary>
[RunsAt(RunsAtAttribute.Camera)]
public sealed partial class CameraController : SingletonOnce<CameraController>
{
    private const float CAMERA_OFFSETY = 1.5f;
    private const float cameraDefaultDistance = 6;
    private const float NearestDistance = 2.5f;
    private const float FarthestDistance = 12;

    // How a couple is seen.
    private const float CoupleHeight = 1.05f;
    private const float CoupleDistance = 3.4f;

    /// <summary>How much of what is missing the camera turns in a second when it turns by itself.</summary>
    private const float TurnRate = 1.4f;
    private const double LookTime = 3;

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

    /// <summary>How far a finger had gone when the view, which had turned by itself, took up its drag.</summary>
    private Vector2 missedWay;

    private double lastDrag = -LookTime;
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

    /// <summary>The player has chosen where to look, and wants to see it for a moment.</summary>
    public bool HasJustLooked => World.Time.Now - lastDrag <= LookTime;

    private Transform Pivot => tpCameraPosObj.Transform;

    /// <summary>What name tags measure their distance from.</summary>
    public Vector3 GetCurrentCameraCenter() => watchWhich switch
    {
        WatchWhich.Carousel => mainCamera.Object.Parent!.Transform.Position,
        // The player has left the place where they began the ride or took the challenge.
        WatchWhich.Carriage or WatchWhich.Duel => mainCamera.Transform.Position,
        WatchWhich.PrisonThd => tdPrisonViewPos!.Transform.Position,
        _ => Pivot.Position,
    };

    public void SetCameraDistance(float distance) => CameraDistance = distance;

    public void ResetCameraDistance() => SetCameraDistance(cameraDefaultDistance);

    /// <summary>
    /// Brings the camera nearer, or with less than nothing takes it farther away. While it rides something nobody would see that
    /// before they get off.
    /// </summary>
    public void Approach(float delta)
    {
        if (mainCamera.Object.Parent == tpCameraRotationObj)
            CameraDistance = Math.Clamp(CameraDistance - delta, NearestDistance, FarthestDistance);
    }

    /// <summary>Looks along a rotation at once.</summary>
    public void ForceSetCameraRot(Quaternion rot)
    {
        goalYaw = null;
        Pivot.Rotation = rot;
        ReadAngles(Pivot);
        DragFromHere();
    }

    /// <summary>Looks along a direction, some degrees down.</summary>
    public void LookForward(Vector3 forward, float pitch) => ForceSetCameraRot(Angle.Look(forward) * Angle.ToRotation(pitch, 0, 0));

    /// <summary>
    /// Looks where the player looks, as far down as now: who comes back sees what they stood before. They see what is at their back
    /// if the camera would have less room there.
    /// </summary>
    public void LookWith(Player player)
    {
        var (eyes, forward) = (player.Transform.Position + Vector3.UnitY * CAMERA_OFFSETY, player.Transform.Forward);
        LookForward(Room(-forward) < Room(forward) ? -forward : forward, Pivot.Angles.X);

        float Room(Vector3 way)
        {
            var hits = new List<Hit>();
            World.Physics.RaycastAll(eyes, way, hits, CameraDistance, LayerMask.Of("Ignore Raycast").Without());
            return hits.Where(hit => hit.Collider is not CapsuleCharacter).Select(hit => hit.Distance).DefaultIfEmpty(CameraDistance).Min();
        }
    }

    /// <summary>Goes up and down with something that flies: from below, one would see its soles and the blue.</summary>
    public void LookAfter(SceneObject flier) => flight = flier;

    public void EndLookAfter() => flight = null;

    public void SetGobangGiftView(Vector3 playerForward) => LookForward(playerForward, 30);

    /// <summary>Shows both of a couple alike, and near, as long as their ceremony lasts.</summary>
    public void SetCameraCpView(CoupleCeremony ceremony)
    {
        shownCeremony = ceremony;
        LookForward(Vector3.UnitZ, 15);
    }

    public void SetEliminateView(Vector3 pos) => LookForward(pos, 15);

    /// <summary>Comes round to a direction slowly, unless the player turns it themselves.</summary>
    /// <param name="pitch">How many degrees down it shall look; as now when not given.</param>
    public void TurnSlowly(Vector3 direction, float? pitch = null) => (goalYaw, goalPitch) = (Angle.Of(Angle.Look(direction)).Y, pitch);

    /// <summary>Comes round to people side by side when it sees them from their side, where one would hide the other.</summary>
    /// <param name="ahead">Where they look.</param>
    public void ShowAbreast(Vector3 ahead)
    {
        if (HasJustLooked) return;
        var share = Vector3.Dot(ahead, Vector3.Normalize(mainCamera.Transform.Forward with { Y = 0 }));
        if (MathF.Abs(share) < 0.7f) TurnSlowly(share < 0 ? -ahead : ahead);
    }

    public void StopTurning() => (goalYaw, goalPitch) = (null, null);

    public void SetCameraMegaDropView(Vector3 playerForward) => LookForward(-playerForward, 15);

    public void SetCameraBoatingView(Vector3 boatForward) => LookForward(boatForward, 15);

    public void SetPopUpBucketView(Vector3 pos) => LookForward(-pos, 0);

    public void WatchPrison() => Ride(WatchWhich.PrisonThd, tdPrisonViewRotation, keepPlace: false);

    public void StopWatchingPrison()
    {
        if (EndRide(WatchWhich.PrisonThd, keepPlace: false)) ReadAngles(Pivot);
    }

    public void WatchCarriage(SceneObject carriage) => Ride(WatchWhich.Carriage, carriage, keepPlace: false);

    public void EndWatchCarriage() => EndRide(WatchWhich.Carriage, keepPlace: false);

    public void WatchCarouselSeat(Transform seat) => Ride(WatchWhich.Carousel, seat.Object, keepPlace: false);

    public void EndWatchCarouselSeat(Quaternion rot)
    {
        EndRide(WatchWhich.Carousel, keepPlace: false);
        ForceSetCameraRot(rot);
    }

    public void WatchGobangBoard(Transform hook)
    {
        Ride(WatchWhich.GobangBoard, hook.Object, keepPlace: true);
        TweenToZero(0.3f);
    }

    public void EndWatchGobangBoard()
    {
        if (EndRide(WatchWhich.GobangBoard, keepPlace: true)) TweenToZero(0.3f);
    }

    protected override void OnStart()
    {
        inputs = World.FindFirst<GameInputs>();
        lastCameraParent = tpCameraRotationObj;
        usualView = wantedView = mainCamera.FieldOfView;
        ReadAngles(Pivot);
    }

    protected override void OnAfterFrame()
    {
        // Whoever sinks is watched from above: farther down, the boats around would fill the picture.
        if (watchWhich is WatchWhich.SelfPlayer or WatchWhich.Gift
            && GameManager.Instance.selfPlayer is { OwnerBoat: not { IsDeath: true } } self)
            Pivot.Position = (flight.IsAlive() ? flight.Transform.Position : self.SeenPosition) + new Vector3(0, CAMERA_OFFSETY, 0);
        switch (watchWhich)
        {
            case WatchWhich.SelfPlayer when !TurnBackFromGift():
                if (CameraRotateForNewControl(tpCameraPosObj, BottomClamp, TopClamp)) (lastDrag, goalYaw) = (World.Time.Now, null);
                else ComeRound();
                break;
            case WatchWhich.Gift:
                WatchGift();
                break;
            case WatchWhich.PrisonThd:
                CameraRotateForNewControl(tdPrisonViewPos!, 10, 60);
                break;
            case WatchWhich.WishEffect:
                WatchWish();
                break;
        }
        FitArm();
        TweenUpdate();
        mainCamera.Subject = watchWhich switch
        {
            WatchWhich.SelfPlayer or WatchWhich.Gift or WatchWhich.WishEffect or WatchWhich.Carriage =>
                GameManager.Instance.selfPlayer?.Object,
            // What is seen of them rides on a horse.
            WatchWhich.Carousel => GameManager.Instance.selfPlayer?.avatarObject,
            WatchWhich.Duel => duelSubject,
            _ => null,
        };
        mainCamera.Carrier = GameManager.Instance.selfPlayer?.Carrier;
    }

    /// <summary>Turns a pivot with the finger that drags; false when none does.</summary>
    private bool CameraRotateForNewControl(SceneObject posObj, float bottom, float top)
    {
        if (inputs is not { rotateTouchID: >= 0 })
        {
            (isRotatingCamera, missedWay) = (false, default);
            return false;
        }
        if (!isRotatingCamera)
        {
            isRotatingCamera = true;
            ReadAngles(posObj.Transform);
            (rotateBeginX, rotateBeginY) = (targetYaw, targetPitch);
        }
        var way = (inputs.look - missedWay) / World.Surface.Size;
        targetYaw = Wrap(rotateBeginX + way.X * 720);
        targetPitch = Math.Clamp(rotateBeginY + way.Y * 360, bottom, top);
        posObj.Transform.Rotation = Angle.ToRotation(targetPitch, targetYaw, 0);
        ForgetAside();
        return true;
    }

    /// <summary>The view has turned by itself, and would jump from there under the hand of who drags it.</summary>
    private void DragFromHere() => (isRotatingCamera, missedWay) = (false, inputs?.look ?? default);

    /// <summary>
    /// Turns by itself: to where it shall look, behind the boat that the player drives, or along the way that they are led,
    /// unless they have just looked elsewhere.
    /// </summary>
    private void ComeRound()
    {
        if (GameManager.Instance.selfPlayer is { } self && !HasJustLooked)
        {
            if (self.OwnerBoat is { CurrentSpeed: not 0 } boat) goalYaw = boat.Transform.Angles.Y;
            else if (self.IsLed) TurnSlowly(self.Transform.Forward, pitch: 10);
        }
        if (goalYaw is not { } goal) return;
        var missing = Angle.Difference(targetYaw, goal);
        var tilt = (goalPitch ?? targetPitch) - targetPitch;
        if (MathF.Abs(missing) + MathF.Abs(tilt) < 0.5f) (goalYaw, goalPitch) = (null, null);
        var share = MathF.Min(World.Time.Delta * TurnRate, 1);
        targetYaw += missing * share;
        targetPitch += tilt * share;
        Pivot.Rotation = Angle.ToRotation(targetPitch, targetYaw, 0);
    }

    /// <summary>Pulls the camera in while it looks up, whoever has turned it, so that it stays above the ground.</summary>
    private void FitArm()
    {
        var pitch = Angle.Difference(0, Pivot.Angles.X);
        var reach = pitch < 0 ? CAMERA_OFFSETY / MathF.Sin(pitch * Angle.ToRadians) + 0.3f : -CameraDistance;
        var arm = new Vector3(0, 0, Math.Max(reach, -CameraDistance));
        if (shownCeremony is { HasEnded: false } couple)
        {
            var aside = couple.Middle + Vector3.UnitY * CoupleHeight - Pivot.Position;
            arm = Vector3.Transform(aside, Quaternion.Inverse(Pivot.Rotation)) + new Vector3(0, 0, MathF.Max(reach, -CoupleDistance));
        }
        tpCameraRotationObj.Transform.LocalPosition = arm;
    }

    private void ReadAngles(Transform pivot)
    {
        var angles = pivot.Angles;
        targetYaw = angles.Y;
        targetPitch = angles.X > 180 ? angles.X - 360 : angles.X;
    }

    private static float Wrap(float angle) => angle < -360 ? angle + 360 : angle > 360 ? angle - 360 : angle;

    private void Ride(WatchWhich which, SceneObject? mount, bool keepPlace)
    {
        ClearLastWatchState();
        (lastWatchWhich, watchWhich) = (watchWhich, which);
        lastCameraParent = mainCamera.Object.Parent!;
        mainCamera.Object.SetParent(mount, keepPlace);
    }

    /// <summary>Returns the camera to where it was; false when it was there already.</summary>
    private bool EndRide(WatchWhich which, bool keepPlace)
    {
        if (watchWhich != which) return false;
        watchWhich = lastWatchWhich;
        if (mainCamera.Object.Parent == lastCameraParent) return false;
        mainCamera.Object.SetParent(lastCameraParent.IsAlive() ? lastCameraParent : tpCameraRotationObj, keepPlace);
        return true;
    }
}
