namespace Client;

/// <summary>The camera's views of gifts, wishes and duels, and smooth transitions between views.</summary>
public sealed partial class CameraController
{
    private const float rotateGiftCamDuration = 0.6f;

    /// <summary>Half the width of the picture in a duel, relative to the camera's distance from the players.</summary>
    private const float DuelWidth = 0.98f;

    private SceneObject? watchingGift;
    private long watchingGiftTarget;
    private Quaternion giftCamRawRot;
    private Quaternion giftCamStartRot;
    private Quaternion giftCamLastRot;
    private double rotateGiftCamStartUp;
    private double rotateGiftCamEnd;
    private bool giftCamJys;
    private Vector3 wishingLookTarget;
    private Quaternion rotateWishingStartRot;
    private double rotateWishingCamStartUp;
    private float rotateWishignCamDuration = 0.6f;
    private SceneObject? DuelCameraRoot;
    private SceneObject? duelSubject;
    private bool isTween;
    private float tweenTimer;
    private float tweenDuration;
    private (Vector3 Place, Quaternion Rotation, float View) tweenStart;
    private float defaultFieldOfView;
    private float targetFieldOfView;

    private bool IsTurningBackFromGift => lastWatchWhich == WatchWhich.Gift && rotateGiftCamEnd != 0 && !giftCamJys;

    /// <summary>
    /// Degrees that the camera has turned to show gifts. This turn doesn't change the direction in which the player is walking.
    /// </summary>
    [NotASetting]
    public float GiftTurnAngle { get; private set; }

    public bool HasWatchingGift() => watchingGift is not null;

    /// <summary>Makes the player walk in the camera's direction again after the camera has shown a gift.</summary>
    public void ResetGiftTurnAngle() => GiftTurnAngle = 0;

    /// <summary>Turns the camera to a gift that someone nearby receives.</summary>
    /// <param name="receiverUid">The uid of the player or resident who receives the gift.</param>
    public void WatchGift(SceneObject gift, long receiverUid)
    {
        if (watchingGift is not null || watchWhich != WatchWhich.SelfPlayer) return;
        var turnsBack = IsTurningBackFromGift;
        (lastWatchWhich, watchWhich) = (WatchWhich.SelfPlayer, WatchWhich.Gift);
        (watchingGift, watchingGiftTarget) = (gift, receiverUid);
        giftCamStartRot = Pivot.Rotation;
        // If the camera is still turning back from the previous gift, it must later return to the view before that gift.
        if (!turnsBack) giftCamRawRot = giftCamStartRot;
        giftCamJys = false;
        rotateGiftCamStartUp = World.Time.RealNow;
    }

    public void EndWatchGift(SceneObject gift)
    {
        if (watchingGift != gift || watchWhich != WatchWhich.Gift) return;
        (watchWhich, lastWatchWhich) = (lastWatchWhich, WatchWhich.Gift);
        watchingGift = null;
        giftCamLastRot = Pivot.Rotation;
        rotateGiftCamEnd = World.Time.RealNow;
    }

    /// <summary>Slowly turns the camera to the face of a player who has sat down. From behind, the seat would hide them.</summary>
    /// <param name="playerForward">The direction in which the player is facing.</param>
    /// <param name="sideAngle">Degrees by which the camera is turned away from a frontal view.</param>
    public void ShowPlayerFace(Vector3 playerForward, float sideAngle)
    {
        if (!WasDraggedRecently) TurnSlowly(Vector3.Transform(-playerForward, Angle.YawToRotation(sideAngle)));
    }

    /// <summary>Turns the camera forward when the player gets up from a seat, if it was showing their face.</summary>
    public void StopShowingPlayerFace(Vector3 playerForward)
    {
        if (Vector3.Dot(playerForward, mainCamera.Transform.Forward) < 0) LookForward(playerForward, targetPitch);
    }

    public void WatchWishEffect(Vector3 effectPosition, float duration)
    {
        ClearLastWatchState();
        if (watchWhich != WatchWhich.SelfPlayer) return;
        (lastWatchWhich, watchWhich) = (WatchWhich.SelfPlayer, WatchWhich.WishEffect);
        (wishingLookTarget, rotateWishignCamDuration) = (effectPosition, duration);
        rotateWishingStartRot = Pivot.Rotation;
        rotateWishingCamStartUp = World.Time.RealNow;
    }

    public void EndWatchWishEffect()
    {
        if (watchWhich == WatchWhich.WishEffect) watchWhich = lastWatchWhich;
    }

    /// <summary>Shows a duel from the given position.</summary>
    /// <param name="visibleDuellist">The duellist who must stay visible. Obstacles in front of them are faded out.</param>
    public void WatchDuel(Vector3 position, Vector3 cameraForward, float tweenDuration, SceneObject visibleDuellist)
    {
        duelSubject = visibleDuellist;
        DuelCameraRoot ??= new SceneObject("DuelCameraRoot");
        DuelCameraRoot.Transform.Position = position;
        DuelCameraRoot.Transform.Rotation = Angle.Look(cameraForward);
        Ride(WatchWhich.Duel, DuelCameraRoot, keepPosition: true);
        TweenToZero(tweenDuration);
    }

    public void EndWatchDuel()
    {
        if (!TryEndSpecialView(WatchWhich.Duel, keepPosition: true)) return;
        TweenToZero(0.3f);
        targetFieldOfView = defaultFieldOfView;
        DuelCameraRoot?.Destroy();
        DuelCameraRoot = null;
    }

    /// <summary>Stops showing a wish or a gift.</summary>
    public void ClearLastWatchState()
    {
        EndWatchWishEffect();
        if (watchingGift is { } gift) EndWatchGift(gift);
    }

    public void TweenToZero(float duration)
    {
        var place = mainCamera.Transform;
        tweenStart = (place.LocalPosition, place.LocalRotation, mainCamera.FieldOfView);
        (isTween, tweenTimer, tweenDuration) = (true, 0, duration);
    }

    public void StopTweenAndReset()
    {
        isTween = false;
        mainCamera.Transform.LocalPosition = default;
        mainCamera.Transform.LocalRotation = Quaternion.Identity;
    }

    private void TweenUpdate()
    {
        // Keep both duellists in the picture when the shape of the window changes.
        if (DuelCameraRoot is not null) targetFieldOfView = mainCamera.GetFieldOfView(DuelWidth / mainCamera.Aspect);
        if (!isTween)
        {
            if (DuelCameraRoot is not null) mainCamera.FieldOfView = targetFieldOfView;
            return;
        }
        tweenTimer += World.Time.Delta;
        var share = tweenDuration > 0 ? Math.Clamp(tweenTimer / tweenDuration, 0, 1) : 1;
        mainCamera.Transform.LocalPosition = Vector3.Lerp(tweenStart.Place, default, share);
        mainCamera.Transform.LocalRotation = Quaternion.Slerp(tweenStart.Rotation, Quaternion.Identity, share);
        mainCamera.FieldOfView = Maths.Lerp(tweenStart.View, targetFieldOfView, share);
        isTween = share < 1;
    }

    /// <summary>Turns the camera back after it has shown a gift. Returns whether it was still turning back.</summary>
    private bool TryTurnBackFromGift()
    {
        if (!IsTurningBackFromGift) return false;
        var share = (float)(World.Time.RealNow - rotateGiftCamEnd) / rotateGiftCamDuration;
        RotateCameraForGift(Quaternion.Lerp(giftCamLastRot, giftCamRawRot, Math.Clamp(share, 0, 1)));
        if (share < 1) return true;
        rotateGiftCamEnd = 0;
        SetTargetAnglesFrom(Pivot);
        return true;
    }

    private void WatchGift()
    {
        if (watchingGiftTarget == DataManager.Instance.uid || rotateGiftCamStartUp == 0)
        {
            giftCamJys |= CameraRotateForNewControl(tpCameraPosObj, BottomClamp, TopClamp);
            return;
        }
        if (!watchingGift.IsAlive() || GameManager.Instance.selfPlayer is not { } self) return;
        var way = watchingGift.Transform.Position - self.Transform.Position;
        var side = Maths.Normalize(Vector3.Cross(way, Vector3.UnitY));
        var ahead = Maths.Normalize(new Vector3(way.X - side.X, 0, way.Z - side.Z));
        var share = (float)(World.Time.RealNow - rotateGiftCamStartUp) / rotateGiftCamDuration;
        RotateCameraForGift(Quaternion.Lerp(giftCamStartRot, Angle.Look(ahead with { Y = -0.3f }), Math.Clamp(share, 0, 1)));
        if (share < 1) return;
        rotateGiftCamStartUp = 0;
        SetTargetAnglesFrom(Pivot);
    }

    private void RotateCameraForGift(Quaternion rotation)
    {
        var before = Pivot.Angles.Y;
        Pivot.Rotation = rotation;
        GiftTurnAngle += Angle.GetShortestTurn(before, Pivot.Angles.Y);
        RestartDrag();
    }

    private void UpdateWishView()
    {
        var share = (float)(World.Time.RealNow - rotateWishingCamStartUp) / rotateWishignCamDuration;
        if (share >= 1 || inputs is { rotateTouchID: >= 0 })
        {
            EndWatchWishEffect();
            return;
        }
        if (GameManager.Instance.selfPlayer is not { } self) return;
        Pivot.Rotation = Quaternion.Slerp(rotateWishingStartRot, Angle.Look(wishingLookTarget - self.Transform.Position), share);
        SetTargetAnglesFrom(Pivot);
        Pivot.Rotation = Angle.ToRotation(targetPitch, targetYaw, 0);
    }
}
