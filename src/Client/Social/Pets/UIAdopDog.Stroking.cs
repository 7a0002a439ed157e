/*
 * Follows the first touch from its start on the chosen dog to its end. UpdateStroking passes the
 * start to StartStroking and the end to StopStroking, and moves the hand in between. IsTouching
 * and currentActionConfig carry the stroke from one call to the next, so that the end stops the
 * same action that was started.
 */
namespace Client;

/// <summary>Lets players stroke the dogs that they can adopt. Their partner doesn't see this.</summary>
public sealed partial class UIAdopDog
{
    private const int OtherTouchID = 1;
    private const float BlinkTime = 0.2f;

    private bool banCameraRotate;
    private bool IsTouching;
    private TablePetActions? currentActionConfig;

    public void LimitCameraRotate(bool isLocked)
    {
        banCameraRotate = isLocked;
        if (isLocked) PetHomeCameraController.Instance?.StopCameraRotateControl();
    }

    private bool HasTouchBegun() => World.Input.Touches is [{ Phase: TouchPhase.Began, BeganOverUi: false }, ..];

    private void UpdateStroking()
    {
        // Other fingers are ignored, because only the first touch is read.
        if (selectDog is not { } dog || World.Input.Touches is not [var touch, ..]) return;
        if (HasTouchBegun()) StartStroking(dog);
        else if (touch.Phase == TouchPhase.Ended) StopStroking(dog);
        // Comes after the start and end are handled, so the hand moves in the first frame of a
        // stroke but not after its end.
        if (IsTouching) DogCare.MoveToolTo(HandGo, touch.Position);
    }

    private void StartStroking(PetDog dog)
    {
        // A touch on another dog or beside the dog starts nothing.
        if (!DogCare.Touch(World.Input.PointerPosition, out var hit, out var direction) || hit.Object.GetAbove<PetDog>() != dog) return;
        IsTouching = true;
        LimitCameraRotate(true);
        currentActionConfig = TableManager.Instance.GetPetActionsByID(hit.Object.Name switch
        {
            "Head" => PetDog.TouchHeadID,
            "Chin" => PetDog.TouchChinID,
            "Body" => direction.X < 0 ? PetDog.TouchBodySitLeftID : PetDog.TouchBodySitRightID,
            _ => OtherTouchID,
        });
        dog.CloseEye(BlinkTime);
        // Without a table row the stroke still goes on, with closed eyes and the hand, but without
        // animation or sound.
        if (currentActionConfig is not { } row) return;
        dog.PlayActionEffectSound(row);
        Play(dog, row, true);
    }

    private void StopStroking(PetDog dog)
    {
        if (IsTouching)
        {
            ClearInteractMode();
            dog.OpenEye(BlinkTime);
            if (currentActionConfig is { } row) Play(dog, row, false);
            dog.StopActionEffectSound();
        }
        // Unlocks the camera even if the touch never became a stroke.
        LimitCameraRotate(false);
    }

    private static void Play(PetDog dog, TablePetActions row, bool on)
    {
        // A Bool animation needs a second call with false to end. For other types, the value of on
        // has no effect.
        if (row.TriggerType == (int)PetDogBase.ActionTriggerType.Bool) dog.PlayAnim(row.TriggerName, on);
        else dog.PlayAnim(row.TriggerName);
    }

    private void ClearInteractMode()
    {
        HandGo.IsActive = false;
        IsTouching = false;
    }
}
