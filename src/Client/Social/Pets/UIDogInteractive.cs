/*
 * Turns touches on the dog into strokes and switches the view when a ball game starts or ends.
 * OnFrame passes the first touch to Begin, UpdateStroking and End, which time the stroke and send
 * its outcome through GameService. OnSubModelUpdate reacts to PetSubModelChange and adjusts the
 * camera, the ball button and the stroke flags. While banCameraRotate is set, OnAfterFrame leaves
 * the camera alone, so a drag strokes the dog without turning the view. OnEnable resets the stroke
 * and camera flags and subscribes to the events, and OnDisable unsubscribes.
 */
using DefProto;
using SubModelType = DefProto.PetHouse.Types.SubModelType;
using TouchOp = DefProto.PetHouse.Types.TouchOp;
using TouchPart = DefProto.PetHouse.Types.TouchPart;

namespace Client;

/// <summary>The view for playing with the dog. Players can stroke it, throw a ball, take a photo, or go for a walk.</summary>
[RunsAt(RunsAtAttribute.BeforeCamera)]
public sealed class UIDogInteractive : AdvanceComponent
{
    private const float MaxCentreDistance = 0.1f;
    private const float MinPitch = 10;
    private const float MaxPitch = 70;

    public Button PlayBallBtn;
    public float TouchThreshold = 1.5f;
    public SceneObject HandIconGo;

    /// <summary>A hint that explains how to stroke the dog. It disappears at the first stroke, or when a ball game begins.</summary>
    public SceneObject? _hint;

    private bool IsTouching;
    /// <summary>
    /// Set once the current stroke has been finished or cancelled, so that its outcome isn't sent a
    /// second time.
    /// </summary>
    private bool IsTouchingFinish;
    private bool banCameraRotate;
    private float touchingTimer;
    private TouchPart touchPart;

    private static PetDataManager Pets => PetDataManager.Instance;

    /// <summary>Whether a ball game is in progress.</summary>
    private static bool IsPlayballing => Pets.m_SubModelType == SubModelType.SmtPlayBall;

    /// <summary>
    /// Only sends the request. The button and the camera change in OnSubModelUpdate, when the new
    /// activity is announced.
    /// </summary>
    public void OnClickTennis()
    {
        DogCare.ReportActivityForStatistics("playball");
        GameService.Instance.CSPetHouseSubModel(SubModelType.SmtPlayBall, PetHouse.Types.SubModelOp.SmoEnter);
    }

    public void OnClickPlay()
    {
        if (CheckNotPlayingBall()) DogCare.AskToWalkDog();
    }

    public void OnClickReback()
    {
        if (CheckNotPlayingBall()) DogCare.EndPlayingOrTraining();
    }

    public void OnClickCamera()
    {
        if (CheckNotPlayingBall()) UIManager.Instance.OpenPopWindow(UIDef.PetPhotograph);
    }

    /// <summary>
    /// Hides the hand by scaling it to zero instead of deactivating it, so the active state that
    /// the stroke code sets stays untouched. The photo window uses this to keep the hand out of the
    /// picture.
    /// </summary>
    public void PetInteractiveHandState(bool show) => HandIconGo.Transform.LocalScale = show ? Vector3.One : Vector3.Zero;

    public void LimitCameraRotate(bool isLocked)
    {
        banCameraRotate = isLocked;
        // The flag only stops OnAfterFrame from steering the camera, so a rotation that is already
        // under way has to be stopped here.
        if (isLocked) PetHomeCameraController.Instance?.StopCameraRotateControl();
    }

    /// <summary>Updates the view when a ball game starts or ends, or when someone stops stroking the dog.</summary>
    /// <param name="newActivity">The new activity. <see cref="PetDataManager.m_SubModelType"/> still has the previous one.</param>
    public void OnSubModelUpdate(SubModelType newActivity)
    {
        if (newActivity == SubModelType.SmtPlayBall)
        {
            PlayBallBtn.IsInteractable = false;
            _hint?.IsActive = false;
            LimitCameraRotate(true);
            PetHomeCameraController.Instance?.EnterObserveMode();
            // Both partners get the observing camera, but only the one who started the game gets
            // the window for throwing.
            if (Pets.SubModelTriggerUid == DataManager.Instance.uid) UIManager.Instance.OpenLevelWindow(UIDef.PetPlayBallOp);
        }
        else if (newActivity == SubModelType.SmtNone && Pets.LastSubModeType == SubModelType.SmtPlayBall)
        {
            // Comes before the early return below, so the camera can be turned again even if the
            // dog keeps the ball.
            LimitCameraRotate(false);
            // If the dog keeps the ball, don't change the view, because it closes after the dog's animation.
            if (SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>()?.petDog
                is { IsPlayingAction: true, CurrentPlayActionID: PetDog.SpecialPlayBallIDHalf })
                return;
            PetHomeCameraController.Instance?.EnterInteractMode();
            PlayBallBtn.IsInteractable = true;
        }
        else if (newActivity == SubModelType.SmtNone && Pets.LastSubModeType == SubModelType.SmtTouch && IsTouching
            && (IsTouchingFinish || !Pets.IsSelfSubModel()))
        {
            HandIconGo.IsActive = IsTouching = false;
            IsTouchingFinish = true;
        }
    }

    protected override void OnEnable()
    {
        HandIconGo.IsActive = false;
        // Takes the state from the current activity, because a ball game may have started while
        // this view was disabled and not listening.
        PlayBallBtn.IsInteractable = !IsPlayballing;
        _hint?.IsActive = !IsPlayballing;
        IsTouching = banCameraRotate = false;
        EventDispatcher.Instance.AddListener<SubModelType>(EventType.PetSubModelChange, OnSubModelUpdate);
        EventDispatcher.Instance.AddListener<bool>(EventType.PetInteractiveHandState, PetInteractiveHandState);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (IsPlayballing)
        {
            if (IsTouching) HandIconGo.IsActive = false;
            return;
        }
        if (World.Input.Touches is not [var touch, ..]) return;
        if (touch is { Phase: TouchPhase.Began, BeganOverUi: false }) Begin(touch.Position);
        else if (touch.Phase == TouchPhase.Ended) End();
        else if (IsTouching) UpdateStroking(touch);
    }

    protected override void OnAfterFrame()
    {
        if (!IsPlayballing && !banCameraRotate) PetHomeCameraController.Instance?.CameraRotateForNewControl(MinPitch, MaxPitch);
    }

    /// <summary>
    /// Chooses the part from the collider's name, the dog's pose and the side of the touch. For
    /// example, "Body" with a touch direction of X = -0.5 gives TpBackLeft, unless the dog is
    /// turned outside in, which gives TpBelly. Unknown names count as the head.
    /// </summary>
    private static TouchPart GetTouchPart(PetDog dog, string colliderName, bool isFromRight) => colliderName switch
    {
        "Head" => dog.IsTurnOutsideIn ? TouchPart.TpHead2 : TouchPart.TpHead,
        "Chin" => dog.IsTurnOutsideIn ? TouchPart.TpHead2 : TouchPart.TpJaw,
        "Body" => dog.IsTurnOutsideIn ? TouchPart.TpBelly : isFromRight ? TouchPart.TpBackLeft : TouchPart.TpBackRight,
        _ => TouchPart.TpHead,
    };

    private bool CheckNotPlayingBall()
    {
        if (IsPlayballing) Util.ShowFlyText("暂时无法进行操作");
        return !IsPlayballing;
    }

    private void Begin(Vector2 pointer)
    {
        if (!DogCare.Touch(pointer, out var hit, out var direction)) return;
        // Accepts only a dog that is less than 0.1 from the scene's origin. A dog at (0.2, 0, 0)
        // can't be stroked.
        if (hit.Object.GetAbove<PetDog>() is not { } dog || dog.Transform.Position.Length() >= MaxCentreDistance) return;
        (IsTouching, IsTouchingFinish, touchingTimer) = (true, false, 0);
        LimitCameraRotate(true);
        _hint?.IsActive = false;
        touchPart = GetTouchPart(dog, hit.Object.Name, direction.X < 0);
        // Don't report a stroke while the partner is stroking the dog, because only one player can do so at a time.
        if (Pets.m_SubModelType != SubModelType.SmtTouch || Pets.IsSelfSubModel())
            GameService.Instance.PetHomeTouch(TouchOp.ToBegin, touchPart);
        DogCare.ReportActivityForStatistics("touch");
    }

    private void UpdateStroking(Touch touch)
    {
        // Counts only the time in which the finger moves, so resting it on the dog doesn't
        // complete a stroke.
        if (touch.Speed != default) touchingTimer += World.Time.Delta;
        DogCare.MoveToolTo(HandIconGo, touch.Position);
        // True again in each later frame of a long stroke, but ReportStroke lets only the first
        // report through.
        if (touchingTimer >= TouchThreshold) ReportStroke(TouchOp.ToFinish);
    }

    private void End()
    {
        if (IsTouching)
        {
            HandIconGo.IsActive = IsTouching = false;
            ReportStroke(touchingTimer >= TouchThreshold ? TouchOp.ToFinish : TouchOp.ToCancel);
        }
        LimitCameraRotate(false);
    }

    private void ReportStroke(TouchOp strokeResult)
    {
        if (IsTouchingFinish) return;
        IsTouchingFinish = true;
        GameService.Instance.PetHomeTouch(strokeResult, touchPart);
    }
}
