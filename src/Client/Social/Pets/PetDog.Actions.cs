/*
 * Runs an action from the server as a routine. PlayAction clears away the previous action, its
 * camera view and its ball, then starts Play, which picks a routine by the action's number and the
 * row's destination type. That routine moves and turns the dog, then plays an animation for the
 * time given in the table. Because FlattenRoutines turns the nested steps into one routine,
 * ForceBreakCurrentAction can stop them all through PetActionRoutine, but it must then reset the
 * animator, eyes and flags itself.
 */
using System.Collections;
using DefProto;
using DestinationType = DefProto.PetHouse.Types.DestinationType;

namespace Client;

/// <summary>Plays the dog's actions at home, one at a time. The server chooses them, so that both partners see the same action.</summary>
public sealed partial class PetDog
{
    private const float RunSpeed = 2;
    private const float WalkSpeed = 0.5f;
    private const float TurnTime = 0.5f;
    private const float BlinkTime = 0.2f;
    private const float Arrived = 0.001f;
    private const float ThrowTime = 0.5f;
    private const float NoticeTime = 0.3f;
    private const float DropTime = 0.5f;
    private const float EatingDistance = 0.5f;
    private const string Ball = "Assets/Art_Demo/Environment/PetHome/Prefabs/PetHomeTennisBall.prefab";

    private static readonly int[] PlayBallActionIDs = [SpecialPlayBallIDFailure, SpecialPlayBallIDHalf, SpecialPlayBallIDSuccess];
    private static readonly Vector3 BallStartPosition = new(0, 0.75f, -1.5f);

    /// <summary>
    /// The running action, or null when there is none. Play clears it as its last step.
    /// </summary>
    private Routine? PetActionRoutine;
    private SceneObject? TennisBallGo;

    /// <summary>Whether the dog is lying on its back.</summary>
    public bool IsTurnOutsideIn { get; private set; }

    public bool IsPlayingAction { get; private set; }

    public int CurrentPlayActionID { get; private set; }

    public bool IsInSpecialCamera { get; private set; }

    private static ScenePetHomeController? Home => SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>();

    private static Vector3 Bowl => Home?.GetFoodBowlPosition() ?? Vector3.Zero;

    public void PlayAction(TablePetActions row, SCPetHouseActionPush push)
    {
        // A stopped routine never reaches its own last steps, so the camera and the ball have to
        // be tidied up here before the next action starts.
        ForceBreakCurrentAction();
        EndSpecialCamera();
        RemoveBall();
        PetActionRoutine = StartRoutine(FlattenRoutines(Play(row, push)));
    }

    public void ForceBreakCurrentAction()
    {
        PetActionRoutine?.Stop();
        PetActionRoutine = null;
        if (AnimControl is { } animator)
        {
            animator.ResetTriggers();
            // Switch off each bool parameter, because the interrupted routine can no longer end
            // its own gait or pose.
            foreach (var parameter in animator.Parameters)
                if (parameter.Kind == ParameterKind.Bool) animator.SetBool(parameter.Name, false);
        }
        StopTweenRotate();
        StopActionEffectSound();
        // The action may have been stopped while the dog's eyes were closed.
        OpenEye(BlinkTime);
        IsTurnOutsideIn = IsPlayingAction = false;
    }

    public void StandUp() => AnimControl?.Play("Idle");

    /// <summary>
    /// The server sends a flat position, so its Y becomes Z in the scene: (1, 2) gives (1, 0, 2).
    /// Without a position the target is the centre.
    /// </summary>
    private static Vector3 GetTargetPosition(SCPetHouseActionPush push) =>
        push.ParamPosition is { } place ? new Vector3(place.X, 0, place.Y) : Vector3.Zero;

    /// <summary>Combines nested routines into one, so that they can be stopped together.</summary>
    private static IEnumerator FlattenRoutines(IEnumerator steps)
    {
        // The top of the stack is the step that runs now. When a step yields another routine, that
        // one is pushed and runs to its end before the outer one continues. Other values, such as
        // waits, are passed on to the scheduler.
        var open = new Stack<IEnumerator>([steps]);
        while (open.TryPeek(out var inner))
        {
            // Removing a finished step yields nothing, so the outer step goes on in the same
            // frame.
            if (!inner.MoveNext()) open.Pop();
            else if (inner.Current is IEnumerator next) open.Push(next);
            else yield return inner.Current;
        }
    }

    private IEnumerator Play(TablePetActions row, SCPetHouseActionPush push)
    {
        IsPlayingAction = true;
        CurrentPlayActionID = push.Action;
        // Read this before the first wait, because a push can change SubModelTriggerUid while the
        // action runs.
        var isOwnGame = PetDataManager.Instance.SubModelTriggerUid == DataManager.Instance.uid;
        var isBall = PlayBallActionIDs.Contains(push.Action);
        if (isBall)
        {
            ThrowBall(GetTargetPosition(push));
            // The dog reacts after 0.3 seconds, while the ball is still in its flight of 0.5
            // seconds.
            yield return Wait.Seconds(NoticeTime);
        }
        // ConfusePlayBallID has the same number as SpecialPlayBallIDFailure, 50001, so a failed
        // game throws the ball and then dispatches this event too.
        if (push.Action is ConfuseID or ConfusePlayBallID) EventDispatcher.Instance.DispatchEvent(EventType.PetDogConfuse, 0);
        else if (push.Action == ConfuseCPID) EventDispatcher.Instance.DispatchEvent(EventType.PetDogConfuse, 1);
        IsTurnOutsideIn = push.Action == TurnOutsideInID;

        // This test comes first, so a successful fetch ignores the row's destination type.
        if (push.Action == SpecialPlayBallIDSuccess) yield return FetchBall(row, GetTargetPosition(push));
        else if (row.DestinationType == (int)DestinationType.DtResetPosition) yield return PlayActionAtCentre(row);
        else if (row.DestinationType == (int)DestinationType.DtTargetPos) yield return PlayActionAtTarget(row, push);
        else if (row.DestinationType == (int)DestinationType.DtNone) yield return PlayActionInPlace(row);

        if (isBall)
        {
            // Only the client of the player who started the activity asks for the normal mode, so
            // the partner's client doesn't send the request as well.
            if (push.Action == SpecialPlayBallIDHalf && isOwnGame)
                GameService.Instance.PetHomeChangeMode(PetHouse.Types.PetModel.PmNormal, PetHouse.Types.CommandType.CtIdle);
            RemoveBall();
        }
        IsTurnOutsideIn = false;
        StopActionEffectSound();
        IsPlayingAction = false;
        PetActionRoutine = null;
    }

    /// <summary>
    /// Runs to the ball, carries it back to the centre, and drops it there if the row uses a
    /// trigger. With a held pose the ball stays in the mouth until Play removes it.
    /// </summary>
    private IEnumerator FetchBall(TablePetActions row, Vector3 target)
    {
        var began = World.Time.Now;
        Face(target);
        PlayRunAnim(true, false);
        yield return MoveTo(target, RunSpeed);
        PlayRunAnim(false, false);
        PickUpBall();
        Face(Vector3.Zero);
        PlayAnim("RunMouth", true);
        yield return MoveTo(Vector3.Zero, RunSpeed);
        PlayAnim("RunMouth", false);
        FaceCamera();
        if (!HasAnimControl) yield break;
        // The table's time covers the whole action. With 5000 ms and 3.2 seconds of running, 1.8
        // seconds are left for the animation.
        var left = row.AnimTime / 1000f - World.Time.GetSecondsSince(began);
        PlayActionEffectSound(row);
        if (row.TriggerType == (int)ActionTriggerType.Bool)
        {
            yield return HoldPose(row, left);
        }
        else if (row.TriggerType == (int)ActionTriggerType.Trigger)
        {
            PlayAnim(row.TriggerName);
            yield return Wait.Seconds(DropTime);
            DropBall();
            // The drop has already used 0.5 seconds, so 1.8 seconds leave a wait of 1.3.
            yield return Wait.Seconds(left - DropTime);
        }
    }

    private IEnumerator PlayActionAtCentre(TablePetActions row)
    {
        var special = HasAnimControl && row.SpecialCamera;
        if (special)
        {
            // Set the flag with the camera change, so that PlayAction can restore the view if this
            // action is interrupted.
            IsInSpecialCamera = true;
            PetHomeCameraController.Instance?.EnterSpWelcomeMode();
        }
        var began = World.Time.Now;
        Face(Vector3.Zero);
        PlayRunAnim(true, true);
        yield return MoveTo(Vector3.Zero, RunSpeed);
        PlayRunAnim(false, false);
        FaceCamera();
        // The run to the centre counts towards the row's time, so a longer run leaves a shorter
        // animation.
        if (HasAnimControl) yield return PlayActionAnimation(row, row.AnimTime / 1000f - World.Time.GetSecondsSince(began));
        EndSpecialCamera();
    }

    /// <summary>Ends the close-up of the dog's greeting, and returns to the usual camera view.</summary>
    private void EndSpecialCamera()
    {
        // Without the close-up the camera isn't touched, so this can be called before any action.
        if (IsInSpecialCamera) Home?.UpdateCameraView();
        IsInSpecialCamera = false;
    }

    /// <summary>
    /// Moves to the bowl or to the server's target, then plays the animation. Fetching halfway,
    /// running and eating use the fast gait, and other actions walk.
    /// </summary>
    private IEnumerator PlayActionAtTarget(TablePetActions row, SCPetHouseActionPush push)
    {
        var eats = push.Action == FoodActionID;
        var target = eats ? GetEatingPosition() : GetTargetPosition(push);
        var runs = push.Action is SpecialPlayBallIDHalf or RunActionID or FoodActionID;
        var began = World.Time.Now;
        // Face the bowl to eat. The target is only the spot in front of the bowl.
        Face(eats ? Bowl : target);
        if (runs) PlayRunAnim(true, true);
        else PlayWalkAnim(true, true);
        yield return MoveTo(target, runs ? RunSpeed : WalkSpeed);
        if (runs) PlayRunAnim(false, false);
        else PlayWalkAnim(false, false);
        if (push.Action == SpecialPlayBallIDHalf) PickUpBall();
        // Turn the dog to the camera, so that players see its face.
        if (!eats) FaceCamera();
        if (!HasAnimControl) yield break;
        PlayActionEffectSound(row);
        var time = row.AnimTime / 1000f;
        if (row.TriggerType == (int)ActionTriggerType.Bool)
        {
            // A held pose gets only the time left after the way there, but a trigger below gets
            // the full time. With 4000 ms and a walk of 1.5 seconds, that is 2.5 against 4
            // seconds.
            yield return HoldPose(row, time - World.Time.GetSecondsSince(began));
        }
        else if (row.TriggerType == (int)ActionTriggerType.Trigger)
        {
            PlayAnim(row.TriggerName);
            yield return Wait.Seconds(time);
        }
    }

    private IEnumerator PlayActionInPlace(TablePetActions row)
    {
        FaceCamera();
        if (HasAnimControl) yield return PlayActionAnimation(row, row.AnimTime / 1000f);
    }

    /// <summary>
    /// Closes the eyes for the length of the animation if the row asks for it. Play must wait for
    /// this routine to end, because the eyes open again in its last step.
    /// </summary>
    private IEnumerator PlayActionAnimation(TablePetActions row, float duration)
    {
        PlayActionEffectSound(row);
        if (row.CloseEye) CloseEye(BlinkTime);
        if (row.TriggerType == (int)ActionTriggerType.Bool)
        {
            yield return HoldPose(row, duration);
        }
        else if (row.TriggerType == (int)ActionTriggerType.Trigger)
        {
            PlayAnim(row.TriggerName);
            yield return Wait.Seconds(duration);
        }
        if (row.CloseEye) OpenEye(BlinkTime);
    }

    /// <summary>
    /// A bool parameter stays on until it is switched off, so the pose lasts exactly as long as
    /// this wait.
    /// </summary>
    private IEnumerator HoldPose(TablePetActions row, float duration)
    {
        PlayAnim(row.TriggerName, true);
        yield return Wait.Seconds(duration);
        PlayAnim(row.TriggerName, false);
    }

    private IEnumerator MoveTo(Vector3 target, float speed)
    {
        while (Vector3.Distance(Transform.Position, target) > Arrived)
        {
            // Wait first, so that each step uses the time of the frame in which the dog moves. A
            // dog that is already there doesn't wait at all.
            yield return null;
            Transform.Position = Maths.MoveTowards(Transform.Position, target, speed * World.Time.Delta);
        }
    }

    /// <summary>Turns the dog towards a point. The model is mounted back to front, so the object itself must face away.</summary>
    private void Face(Vector3 point)
    {
        var away = Transform.Position - point;
        // A dog that stands on the point has no direction to turn to, so it keeps its rotation.
        if (!Maths.AreClose(away, Vector3.Zero)) TweenRotate(Angle.Look(away), TurnTime);
    }

    /// <summary>
    /// The model already has its half turn inside the object, so the object needs no rotation of
    /// its own here.
    /// </summary>
    private void FaceCamera() => TweenRotate(Quaternion.Identity, TurnTime);

    /// <summary>
    /// Stops half a unit short of the bowl on the dog's side: from (0, 0, 0) to a bowl at (2, 0,
    /// 0), the spot is (1.5, 0, 0).
    /// </summary>
    private Vector3 GetEatingPosition() => Bowl - Maths.Normalize(Bowl - Transform.Position) * EatingDistance;

    private void ThrowBall(Vector3 target)
    {
        // If the ball can't be loaded, TennisBallGo stays null and the action goes on without a
        // ball.
        if (ResourceManager.Instance.LoadSceneObject(Ball) is not { } ball) return;
        TennisBallGo = ball;
        ball.Transform.Position = BallStartPosition;
        ball.Get<TennisBall>()?.ThrowTo(target, ThrowTime);
    }

    private void PickUpBall()
    {
        // A model without a mouth point leaves the ball where it landed.
        if (ModelMouthObj is not { } mouth || !TennisBallGo.IsAlive()) return;
        TennisBallGo.SetParent(mouth);
        TennisBallGo.Transform.LocalPosition = Vector3.Zero;
    }

    private void DropBall()
    {
        if (!TennisBallGo.IsAlive()) return;
        // Keep the ball's place when it leaves the mouth, then lower it to the floor right below.
        TennisBallGo.SetParent(null, keepPlace: true);
        TennisBallGo.Transform.Position = TennisBallGo.Transform.Position with { Y = 0 };
    }

    private void RemoveBall()
    {
        Util.DestroySceneObject(TennisBallGo);
        TennisBallGo = null;
    }
}
