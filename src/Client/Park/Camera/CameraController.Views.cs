namespace Client;

/// <summary>Turns to look at gifts and wishes, and glides to where it belongs.</summary>
public sealed partial class CameraController
{
    private const float rotateGiftCamDuration = 0.6f;

    /// <summary>How much a camera sees to each side that watches a duel, as a share of its distance.</summary>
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
    private float usualView;
    private float wantedView;

    private bool TurnsBackFromGift => lastWatchWhich == WatchWhich.Gift && rotateGiftCamEnd != 0 && !giftCamJys;

    /// <summary>
    /// So many degrees the view was turned to a gift and back for a player on their way, who goes on as before until they stop or turn
    /// the view themselves.
    /// </summary>
    [NotASetting]
    public float Aside { get; private set; }

    public bool HasWatchingGift() => watchingGift is not null;

    /// <summary>The player's next way is the one that they see.</summary>
    public void ForgetAside() => Aside = 0;

    /// <param name="target">Who gets the gift.</param>
    public void WatchGift(SceneObject gift, long target)
    {
        if (watchingGift is not null || watchWhich != WatchWhich.SelfPlayer) return;
        var turnsBack = TurnsBackFromGift;
        (lastWatchWhich, watchWhich) = (WatchWhich.SelfPlayer, WatchWhich.Gift);
        (watchingGift, watchingGiftTarget) = (gift, target);
        giftCamStartRot = Pivot.Rotation;
        // When one gift follows the other, the player still looks back to where they looked before the first.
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

    /// <summary>Comes round before somebody who has sat down: from behind, the seat's back hides them.</summary>
    /// <param name="ahead">Where they look.</param>
    /// <param name="aside">How many degrees beside that the camera stands.</param>
    public void ShowFace(Vector3 ahead, float aside)
    {
        if (!HasJustLooked) TurnSlowly(Vector3.Transform(-ahead, Angle.Yaw(aside)));
    }

    /// <summary>Looks ahead with somebody who gets up, if it has seen their face: the way on leads away from the seat.</summary>
    public void LookOn(Vector3 ahead)
    {
        if (Vector3.Dot(ahead, mainCamera.Transform.Forward) < 0) LookForward(ahead, targetPitch);
    }

    public void WatchWishEffect(Vector3 lookPos, float duration)
    {
        ClearLastWatchState();
        if (watchWhich != WatchWhich.SelfPlayer) return;
        (lastWatchWhich, watchWhich) = (WatchWhich.SelfPlayer, WatchWhich.WishEffect);
        (wishingLookTarget, rotateWishignCamDuration) = (lookPos, duration);
        rotateWishingStartRot = Pivot.Rotation;
        rotateWishingCamStartUp = World.Time.RealNow;
    }

    public void EndWatchWishEffect()
    {
        if (watchWhich == WatchWhich.WishEffect) watchWhich = lastWatchWhich;
    }

    /// <param name="shown">Whoever may not be hidden by what stands before them.</param>
    public void WatchDuel(Vector3 position, Vector3 cameraView, float tweenDuration, SceneObject shown)
    {
        duelSubject = shown;
        DuelCameraRoot ??= new SceneObject("DuelCameraRoot");
        DuelCameraRoot.Transform.Position = position;
        DuelCameraRoot.Transform.Rotation = Angle.Look(cameraView);
        Ride(WatchWhich.Duel, DuelCameraRoot, keepPlace: true);
        TweenToZero(tweenDuration);
    }

    public void EndWatchDuel()
    {
        if (!EndRide(WatchWhich.Duel, keepPlace: true)) return;
        TweenToZero(0.3f);
        wantedView = usualView;
        DuelCameraRoot?.Destroy();
        DuelCameraRoot = null;
    }

    /// <summary>Ends a look at a wish or a gift.</summary>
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
        // Both have to be in the picture, however narrow it is by now.
        if (DuelCameraRoot is not null) wantedView = mainCamera.ViewOf(DuelWidth / mainCamera.Aspect);
        if (!isTween)
        {
            if (DuelCameraRoot is not null) mainCamera.FieldOfView = wantedView;
            return;
        }
        tweenTimer += World.Time.Delta;
        var share = tweenDuration > 0 ? Math.Clamp(tweenTimer / tweenDuration, 0, 1) : 1;
        mainCamera.Transform.LocalPosition = Vector3.Lerp(tweenStart.Place, default, share);
        mainCamera.Transform.LocalRotation = Quaternion.Slerp(tweenStart.Rotation, Quaternion.Identity, share);
        mainCamera.FieldOfView = Maths.Lerp(tweenStart.View, wantedView, share);
        isTween = share < 1;
    }

    /// <summary>Turns back to where the player looked before a gift, unless they have turned away themselves.</summary>
    private bool TurnBackFromGift()
    {
        if (!TurnsBackFromGift) return false;
        var share = (float)(World.Time.RealNow - rotateGiftCamEnd) / rotateGiftCamDuration;
        LookAside(Quaternion.Lerp(giftCamLastRot, giftCamRawRot, Math.Clamp(share, 0, 1)));
        if (share < 1) return true;
        rotateGiftCamEnd = 0;
        ReadAngles(Pivot);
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
        LookAside(Quaternion.Lerp(giftCamStartRot, Angle.Look(ahead with { Y = -0.3f }), Math.Clamp(share, 0, 1)));
        if (share < 1) return;
        rotateGiftCamStartUp = 0;
        ReadAngles(Pivot);
    }

    private void LookAside(Quaternion view)
    {
        var before = Pivot.Angles.Y;
        Pivot.Rotation = view;
        Aside += Angle.Difference(before, Pivot.Angles.Y);
        DragFromHere();
    }

    private void WatchWish()
    {
        var share = (float)(World.Time.RealNow - rotateWishingCamStartUp) / rotateWishignCamDuration;
        if (share >= 1 || inputs is { rotateTouchID: >= 0 })
        {
            EndWatchWishEffect();
            return;
        }
        if (GameManager.Instance.selfPlayer is not { } self) return;
        Pivot.Rotation = Quaternion.Slerp(rotateWishingStartRot, Angle.Look(wishingLookTarget - self.Transform.Position), share);
        ReadAngles(Pivot);
        Pivot.Rotation = Angle.ToRotation(targetPitch, targetYaw, 0);
    }
}
