/*
 * Runs the local player's dog and reports it to the server. On each frame, OnFrame validates the
 * target, chooses a path or a straight line, lets the base class rotate and move the dog, and then
 * updates its behaviour. OnStep sends changed movement at most once per step, at intervals of 0.1
 * seconds on average. The target and the state belong together: SetPetAnimationState changes both,
 * and a dog without a target brakes and stands still.
 */
namespace Client;

/// <summary>The player's own dog in the park. It follows the player, greets people from their voice channel, and obeys commands.</summary>
public sealed partial class SelfPetDog : ParkPetDogBase
{
    private const float Walk = 4;
    private const float Run = 6;
    private const float Bottom = -50;
    private const float syncInterval = 0.1f;

    private ParkPetTip? m_ParkPetTip;
    private Player? targetPlayer;
    private PetAnimationState m_PetAnimationState;
    private bool isPlayingAction;
    private float syncDelta;
    private float rotationVelocity;

    public enum PetAnimationState
    {
        None = 0,
        Idel = 1,
        Follow = 2,
        RandomAnimation = 3,
        Facility = 4,
    }

    public PetAnimationState State => m_PetAnimationState;

    /// <summary>The speed that other players see. It is 0 while an obstacle stops the dog.</summary>
    private float SyncedSpeed => _controller.IsBlocked ? 0 : _speed;

    private static SelfPlayer? Owner => GameManager.Instance.selfPlayer;

    public override void PlayBarking()
    {
        base.PlayBarking();
        SendDogUpdate(BarkID);
    }

    public override void PlaySmell()
    {
        base.PlaySmell();
        SendDogUpdate(SniffID);
    }

    /// <summary>
    /// Without a target the dog stays where it was put, until UpdateBehaviour finds the owner too
    /// far away or another state change sets a target.
    /// </summary>
    public override void ForceSetPosition(Vector3 position)
    {
        base.ForceSetPosition(position);
        targetPlayer = null;
    }

    /// <param name="playerId">The uid of the player whom the dog follows.</param>
    public void SetPetAnimationState(PetAnimationState state, long playerId = 0)
    {
        m_PetAnimationState = state;
        if (state == PetAnimationState.Follow)
        {
            StopRestTimer();
            targetPlayer = GameManager.Instance.GetPlayer(playerId);
            PlayRunAnim(true, true);
        }
        else
        {
            targetPlayer = null;
            PlayRunAnim(false, false);
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        CreatePathfinder();
        // The comparison with false also excludes a missing owner, so the dog starts with a target
        // only if the owner exists and isn't on a ride.
        if (Owner?.IsInFacility() == false) targetPlayer = Owner;
        EventDispatcher.Instance.AddListener<FacilityType, FacilityType>(EventType.ParkFacilityUpdate, OnRideChanged);
        EventDispatcher.Instance.AddListener<DefProto.PetHouse.Types.CommandType>(EventType.ParkDogAnimationPlay, ParkDogAnimationPlay);
        m_ParkPetTip = ResourceManager.Instance.LoadSceneObject(UIDef.UIParkPetTip)?.Get<ParkPetTip>();
        if (m_ParkPetTip is not { } tip) return;
        tip.InitData(Object);
        GameManager.Instance.mainUI?.AddPetPlayerTip(tip);
    }

    protected override void OnDestroy()
    {
        Util.DestroySceneObject(m_ParkPetTip);
    }

    protected override void OnStep()
    {
        // Cleared here and not in move, so a teleported dog stays put on every frame until the
        // next step.
        skipMoveUpdate = false;
        // Don't count time while updates are paused. Otherwise, the dog would send many updates at once after the pause.
        syncDelta = syncWithService ? syncDelta + World.Time.Step : 0;
        if (syncDelta < syncInterval) return;
        // Subtracting keeps the remainder: at 0.11 the update goes out and 0.01 counts towards the
        // next one.
        syncDelta -= syncInterval;
        // Holds the values of the last movement update, so a dog at rest sends nothing. Updates
        // for actions leave it unchanged.
        var (place, told) = (Transform.LocalPosition, m_PetDogUpdateData);
        if (Maths.AreClose(place, told.position)
            && _targetRotation == told.rotation
            && SyncedSpeed == told.speed
            && _verticalVelocity == told.speedV)
            return;
        SendDogUpdate(NoAction);
        (told.position, told.rotation, told.speed, told.speedV) = (place, _targetRotation, SyncedSpeed, _verticalVelocity);
    }

    protected override void OnFrame()
    {
        if (!targetPlayer.IsAlive()) targetPlayer = null;
        // Must come before the base call, because rotate and move read followByAgent.
        ChoosePathOrStraightLine();
        base.OnFrame();
        UpdateBehaviour();
    }

    protected override void rotate()
    {
        if (targetPlayer is not { } target) return;
        if (followByAgent)
        {
            // The agent turns the object itself, so its angle is copied back for the updates to
            // other players.
            _targetRotation = Transform.LocalAngles.Y;
            return;
        }
        var way = target.Transform.Position - Transform.Position;
        // A target straight above or below gives no direction to turn to.
        if ((way with { Y = 0 }).LengthSquared() < 1e-6f) return;
        _targetRotation = Angle.WrapTo360(Angle.GetYaw(way));
        Transform.LocalRotation = Angle.YawToRotation(
            Maths.SmoothDampAngle(Transform.LocalAngles.Y, _targetRotation, ref rotationVelocity, RotationSmoothTime, World.Time.Delta));
    }

    protected override void move()
    {
        if (skipMoveUpdate) return;
        if (Transform.LocalPosition.Y < Bottom)
        {
            // A dog that has fallen below -50 returns to its owner, or to the origin if there is
            // none.
            ForceSetPosition(Owner?.playerData.position ?? Vector3.Zero);
        }
        else if (targetPlayer is not { } target)
        {
            MoveForward(0);
            PlayWalkAnim(_speed > 0, false);
        }
        else if (followByAgent)
        {
            RunAlongPathTo(target);
        }
        else
        {
            RunStraightTo(target);
        }
    }

    /// <summary>Returns the free space between the dog and a player, in units.</summary>
    private float GetGapTo(Player target) =>
        ((target.Transform.Position - Transform.Position) with { Y = 0 }).Length() - (Default_Radius + target.radius + 0.1f);

    /// <summary>
    /// Brakes by speed: at 6 the dog slows down once the gap is 6 / 10 = 0.6 or less. Otherwise it
    /// runs beyond a gap of 1 and walks within it.
    /// </summary>
    private void RunStraightTo(Player target)
    {
        var gap = GetGapTo(target);
        if (gap <= 0 && _speed <= 0 && grounded && _verticalVelocity < 0)
        {
            PlayRunAnim(false, false);
            // Resting drops the target, so it waits until the player stands still; a greeting
            // keeps its friend as target.
            if (target.playerData.speed == 0 && m_PetAnimationState != PetAnimationState.Idel && !m_IsRandomAnimation)
                SetPetAnimationState(PetAnimationState.Idel);
            return;
        }
        // Slow down in time, so that the dog stops next to the player and not between their legs.
        MoveForward(gap <= _speed / SpeedChangeRate ? 0 : gap > 1 ? Run : Walk);
        PlayRunAnim(true, true);
    }

    private void MoveForward(float targetSpeed)
    {
        var delta = World.Time.Delta;
        // Closes a share of the difference per frame: from 0 towards 6 with a delta of 0.02, the
        // share is 0.2 and the speed becomes 1.2. Within 0.1 it snaps to the target, so braking
        // reaches exactly 0, which RunStraightTo needs in order to stop.
        _speed = Math.Abs(_speed - targetSpeed) <= 0.1f
            ? targetSpeed : MathF.Round(Maths.Lerp(_speed, targetSpeed, delta * SpeedChangeRate), 3);
        // Moves along the target heading, not the smoothed rotation, so the path is straight while
        // the body is still turning.
        _controller.Move(
            Vector3.Transform(Vector3.UnitZ, Angle.YawToRotation(_targetRotation)) * (_speed * delta)
                + new Vector3(0, _verticalVelocity * delta, 0));
    }

    private void OnRideChanged(FacilityType currentRide, FacilityType previousRide)
    {
        // Stopped first, or a visit to a friend could later set Follow during a ride.
        greeting?.Stop();
        if (currentRide == FacilityType.Tidle) SetPetAnimationState(PetAnimationState.Follow, DataManager.Instance.uid);
        else SetPetAnimationState(PetAnimationState.Facility);
    }

    private void SendDogUpdate(int actionId) =>
        GameService.Instance.CSPetUpdate(Transform.LocalPosition, _targetRotation, SyncedSpeed, _verticalVelocity, actionId, -1);
}
