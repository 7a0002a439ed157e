/*
 * Decides what the dog does without input and carries out commands from the player.
 * UpdateBehaviour runs after movement on each frame: near the owner it starts a rest timer, far
 * away it follows, and when idle it may greet someone from the voice channel. A greeting is a
 * routine that suspends these decisions until it is done. Commands are refused while a table
 * action plays, and they interrupt a greeting.
 */
using System.Collections;
using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>What the player's dog does by itself, and how it obeys commands.</summary>
public sealed partial class SelfPetDog
{
    private const int NoTimer = -1;
    private const float Beside = 1;
    private const float FollowDistance = 4;
    private const int FirstCommand = 89999;
    private const int RunTime = 1000;
    private const float VisitTime = 3;

    private int m_RecordDelayIndex = NoTimer;

    /// <summary>The routine in which the dog greets someone from the player's voice channel, or null.</summary>
    private Routine? greeting;

    private bool m_IsRandomAnimation => greeting is { IsDone: false };

    private void UpdateBehaviour()
    {
        if (m_IsRandomAnimation
            || m_PetAnimationState is PetAnimationState.RandomAnimation or PetAnimationState.Facility
            || Owner is not { } owner)
            return;
        var distance = Vector3.Distance(Transform.Position, owner.playerData.position);
        // The index stays set after the timer fires, so no second rest is scheduled until a change
        // to Follow clears it through StopRestTimer.
        if (distance < Beside && m_RecordDelayIndex == NoTimer)
        {
            m_RecordDelayIndex = this.RunAfter(World.Random.Next(5000, 10000), () =>
            {
                if (m_PetAnimationState != PetAnimationState.Facility
                    && Vector3.Distance(Transform.Position, owner.playerData.position) < Beside)
                    SetPetAnimationState(PetAnimationState.Idel);
            });
        }
        else if (distance > FollowDistance && (m_PetAnimationState != PetAnimationState.Follow || targetPlayer != owner))
        {
            // This also applies when the state is already Follow but the target isn't the owner,
            // for example after ForceSetPosition, which clears the target and leaves the state
            // alone.
            SetPetAnimationState(PetAnimationState.Follow, DataManager.Instance.uid);
        }
        if (m_PetAnimationState == PetAnimationState.Idel) GreetNearbyFriend();
    }

    private void StopRestTimer()
    {
        if (m_RecordDelayIndex != NoTimer) TimerScheduler.Instance.StopTimer(m_RecordDelayIndex);
        m_RecordDelayIndex = NoTimer;
    }

    private void GreetNearbyFriend()
    {
        if (isPlayingAction || !PetDataManager.Instance.CanPlayRandomAnimation()) return;
        var friends = ParkDataManager.Instance.GetVoiceRoomPlayersId()
            .Where(
                uid =>
                    uid != DataManager.Instance.uid
                        && GameManager.Instance.GetPlayer(uid) is { } friend
                        && Vector3.Distance(friend.playerData.position, Transform.Position) < FollowDistance)
            .ToList();
        if (friends.Count == 0) return;
        var uid = friends[World.Random.Next(friends.Count)];
        PetDataManager.Instance.LastPlayAnimationTime = World.Time.Now;
        // About half of the greetings are barks on the spot, the others visits. The player can't
        // be null here, because the filter above has just found them.
        greeting = StartRoutine(World.Random.NextSingle() <= 0.5f ? BarkAt(GameManager.Instance.GetPlayer(uid)!) : RunToFriend(uid));
    }

    private IEnumerator BarkAt(Player friend)
    {
        var way = friend.Transform.Position - Transform.Position;
        // An idle dog has no target, so rotate leaves it alone and the turn must be made here at
        // once. _targetRotation is set too, because it is the heading sent to other players.
        _targetRotation = Angle.WrapTo360(Angle.GetYaw(way));
        Transform.LocalRotation = Angle.YawToRotation(_targetRotation);
        PlayRunAnim(true, true);
        yield return Wait.Seconds(1);
        PlayRunAnim(false, false);
        PlayBarking();
        yield return Wait.Seconds(1);
    }

    private IEnumerator RunToFriend(long friendUid)
    {
        // While this routine runs, UpdateBehaviour returns early, so the distance to the owner
        // doesn't call the dog back before the visit ends.
        SetPetAnimationState(PetAnimationState.Follow, friendUid);
        yield return Wait.Seconds(VisitTime);
        PlayRunAnim(false, false);
        PlaySmell();
        yield return Wait.Seconds(VisitTime);
        SetPetAnimationState(PetAnimationState.Follow, DataManager.Instance.uid);
        // The last second keeps the greeting unfinished, which gives the dog time to set off
        // before UpdateBehaviour decides again.
        yield return Wait.Seconds(1);
    }

    private void ParkDogAnimationPlay(CommandType command)
    {
        if (isPlayingAction) return;
        if (m_IsRandomAnimation)
        {
            // A stopped visit never reaches its own return to the owner, so the state is set here,
            // which also drops the friend as target.
            greeting!.Stop();
            SetPetAnimationState(PetAnimationState.Idel);
        }
        // Table ids are the command's number plus 89999, so a command with the value 1 becomes
        // action 90000. Commands outside the range become NoAction.
        var action = command is >= CommandType.CtSitDown and <= CommandType.CtSomersault ? (int)command + FirstCommand : NoAction;
        if (TableManager.Instance.GetPetActionsByID(action) is not null)
        {
            // Blocks further commands until the action's end callback clears it, so it is set only
            // when the table has a row and the callback will run.
            isPlayingAction = true;
            PlayParkAction(action, () => isPlayingAction = false);
        }
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_PET_ORDER, ("order_type", "button_order"), ("order_act", command));
        // Coming to the owner starts with a bark, which sends its own update.
        if (command == CommandType.CtCall) ComeToOwner();
        else SendDogUpdate(action);
    }

    /// <summary>Lets the dog bark and then run to the player, unless it gets another command first.</summary>
    private void ComeToOwner()
    {
        PlayBarking();
        this.RunAfter(RunTime, () =>
        {
            // Checked again after the delay, since the owner may have boarded a ride or the dog
            // may already be beside them.
            if (m_PetAnimationState != PetAnimationState.Facility && !isPlayingAction && Owner is { } owner && GetGapTo(owner) > 0)
                SetPetAnimationState(PetAnimationState.Follow, DataManager.Instance.uid);
        });
    }
}
