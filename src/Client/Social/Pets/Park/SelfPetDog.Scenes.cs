using System.Collections;
using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>What the player's dog does by itself, and how it obeys commands.</summary>
public sealed partial class SelfPetDog
{
    private const int NoTimer = -1;
    private const float Beside = 1;
    private const float LeftBehind = 4;
    private const int FirstCommand = 89999;
    private const int RunTime = 1000;
    private const float VisitTime = 3;

    private int m_RecordDelayIndex = NoTimer;

    /// <summary>The routine in which the dog greets one of the player's friends, or null.</summary>
    private Routine? greeting;

    private bool m_IsRandomAnimation => greeting is { IsDone: false };

    private void PlayScenes()
    {
        if (m_IsRandomAnimation
            || m_PetAnimationState is PetAnimationState.RandomAnimation or PetAnimationState.Facility
            || Owner is not { } owner)
            return;
        var distance = Vector3.Distance(Transform.Position, owner.playerData.position);
        if (distance < Beside && m_RecordDelayIndex == NoTimer)
        {
            m_RecordDelayIndex = this.After(World.Random.Next(5000, 10000), () =>
            {
                if (m_PetAnimationState != PetAnimationState.Facility
                    && Vector3.Distance(Transform.Position, owner.playerData.position) < Beside)
                    SetPetAnimationState(PetAnimationState.Idel);
            });
        }
        else if (distance > LeftBehind && (m_PetAnimationState != PetAnimationState.Follow || targetPlayer != owner))
        {
            SetPetAnimationState(PetAnimationState.Follow, DataManager.Instance.uid);
        }
        if (m_PetAnimationState == PetAnimationState.Idel) GreetSomebody();
    }

    private void StopRest()
    {
        if (m_RecordDelayIndex != NoTimer) TimerScheduler.Instance.StopTimer(m_RecordDelayIndex);
        m_RecordDelayIndex = NoTimer;
    }

    private void GreetSomebody()
    {
        if (isPlayingAction || !PetDataManager.Instance.CanPlayRandomAnimation()) return;
        var friends = ParkDataManager.Instance.GetVoiceRoomPlayersId()
            .Where(
                uid =>
                    uid != DataManager.Instance.uid
                        && GameManager.Instance.GetPlayer(uid) is { } friend
                        && Vector3.Distance(friend.playerData.position, Transform.Position) < LeftBehind)
            .ToList();
        if (friends.Count == 0) return;
        var uid = friends[World.Random.Next(friends.Count)];
        PetDataManager.Instance.LastPlayAnimationTime = World.Time.Now;
        greeting = StartRoutine(World.Random.NextSingle() <= 0.5f ? BarkAt(GameManager.Instance.GetPlayer(uid)!) : Visit(uid));
    }

    private IEnumerator BarkAt(Player friend)
    {
        var way = friend.Transform.Position - Transform.Position;
        _targetRotation = Angle.Wrap(Angle.YawOf(way));
        Transform.LocalRotation = Angle.Yaw(_targetRotation);
        PlayRunAnim(true, true);
        yield return Wait.Seconds(1);
        PlayRunAnim(false, false);
        PlayBarking();
        yield return Wait.Seconds(1);
    }

    private IEnumerator Visit(long uid)
    {
        SetPetAnimationState(PetAnimationState.Follow, uid);
        yield return Wait.Seconds(VisitTime);
        PlayRunAnim(false, false);
        PlaySmell();
        yield return Wait.Seconds(VisitTime);
        SetPetAnimationState(PetAnimationState.Follow, DataManager.Instance.uid);
        yield return Wait.Seconds(1);
    }

    private void ParkDogAnimationPlay(CommandType command)
    {
        if (isPlayingAction) return;
        if (m_IsRandomAnimation)
        {
            greeting!.Stop();
            SetPetAnimationState(PetAnimationState.Idel);
        }
        var action = command is >= CommandType.CtSitDown and <= CommandType.CtSomersault ? (int)command + FirstCommand : NoAction;
        if (TableManager.Instance.GetPetActionsByID(action) is not null)
        {
            isPlayingAction = true;
            PlayParkAction(action, () => isPlayingAction = false);
        }
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_PET_ORDER, ("order_type", "button_order"), ("order_act", command));
        if (command == CommandType.CtCall) AnswerCall();
        else Tell(action);
    }

    /// <summary>
    /// Lets the dog bark and then run to its owner. If it gets another command before it starts to run, it stays where it is.
    /// </summary>
    private void AnswerCall()
    {
        PlayBarking();
        this.After(RunTime, () =>
        {
            if (m_PetAnimationState != PetAnimationState.Facility && !isPlayingAction && Owner is { } owner && GapTo(owner) > 0)
                SetPetAnimationState(PetAnimationState.Follow, DataManager.Instance.uid);
        });
    }
}
