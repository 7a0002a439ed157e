namespace Client;

/// <summary>Moves the residents in the bridge race. One player's client does this for all of them.</summary>
public sealed partial class BridgeRaceOtherPlayer
{
    private const float ArrivalDistance = 0.2f;
    private const float MinTargetMovement = 0.1f;

    /// <summary>Residents move aside when another racer is closer than this, in units.</summary>
    private const float Room = 0.8f;
    private const float MoveAsideSpeed = 2;

    private static readonly float[] DetectDistances = [0.1f, 0.2f, 0.5f, 1, 3, 10, 100];

    private NavAgent? agent;
    private bool agentIsStop = true;
    private BridgeRacePlayerAIState? aiState;
    private TargetType targetType;
    private BridgeRaceBrick? targetBrick;
    private BridgeRaceDoor? targetDoor;
    private Transform? targetTransform;
    private Vector3 targetPoint;
    private Vector3 followPoint;
    private Vector3 navTargetPoint;
    private Action<bool>? arrivedCallback;
    private bool needResetDest;

    public enum TargetType
    {
        None = 0,
        Brick = 1,
        Door = 2,
        Transform = 3,
        Position = 4,
    }

    public TargetType GetTargetType() => targetType;

    /// <summary>Sends the resident to a brick.</summary>
    /// <param name="onFinished">Receives true if the resident has picked up the brick, or false if it's gone. Not called if the resident
    /// gets another target first.</param>
    public void SetTarget(BridgeRaceBrick brick, Action<bool>? onFinished)
    {
        targetBrick = brick;
        Begin(TargetType.Brick, onFinished);
    }

    public void SetTarget(BridgeRaceDoor door, Action<bool>? onFinished)
    {
        targetDoor = door;
        Begin(TargetType.Door, onFinished);
    }

    public void SetTarget(Transform target, Action<bool>? onFinished)
    {
        targetTransform = target;
        Begin(TargetType.Transform, onFinished);
    }

    public void SetTarget(Vector3 point, Action<bool>? onFinished)
    {
        targetPoint = point;
        Begin(TargetType.Position, onFinished);
    }

    public void ClearTarget(bool wasReached)
    {
        needResetDest = true;
        targetType = TargetType.None;
        var callback = arrivedCallback;
        arrivedCallback = null;
        callback?.Invoke(wasReached);
    }

    public void AISwitchTo(BridgeRacePlayerAIState state)
    {
        aiState = state;
        state.OnEnter();
    }

    public void AIInit() => AISwitchTo(new BridgeRacePlayerAIStateIdle(this));

    public void AgentInit()
    {
        if (agent is not null) return;
        agent = Object.Add<NavAgent>();
        (agent.TurnSpeed, agent.Speed, agent.Acceleration) = (720, MaxMoveSpeed, 30);
        AgentStop();
    }

    public void AgentStart()
    {
        if (agent is null) return;
        agent.MovesObject = agent.TurnsObject = true;
        var isPlaced = GetNearestPosition(followPoint, out var ground)
            && (agent.TryWarp(Transform.Position) || agent.TryWarp(ground))
            && agent.IsOnMesh;
        agentIsStop = agent.IsStopped = false;
        if (isPlaced) agent.Velocity = Transform.Forward * _speed;
        else AgentStop();
    }

    public void AgentStop()
    {
        if (agent is null) return;
        agent.MovesObject = agent.TurnsObject = false;
        agent.Velocity = default;
        agent.Destination = null;
        agentIsStop = agent.IsStopped = true;
    }

    /// <summary>Finds the nearest point on walkable ground. Returns false if there is none nearby.</summary>
    public bool GetNearestPosition(Vector3 point, out Vector3 nearestGround)
    {
        foreach (var distance in DetectDistances)
            if (World.Navigation.FindNearest(point, distance, out nearestGround)) return true;
        nearestGround = point;
        return false;
    }

    public override void Freeze()
    {
        base.Freeze();
        AgentStop();
    }

    /// <summary>Stops moving the resident if another player's client has taken over.</summary>
    public override void UpdateControlFlag()
    {
        base.UpdateControlFlag();
        // Don't smooth the movement of residents that this client controls. They already move in every frame.
        Get<StepSmoothing>()?.Enabled = !ControlBySelf();
        if (ControlBySelf()) return;
        AgentStop();
        needResetDest = true;
    }

    public override void UpdateMaxSpeed()
    {
        base.UpdateMaxSpeed();
        agent?.Speed = MaxMoveSpeed;
    }

    public override void CollectBrick(BridgeRaceBrick brick)
    {
        base.CollectBrick(brick);
        if (targetType == TargetType.Brick && targetBrick == brick) ClearTarget(true);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!ControlBySelf()) return;
        if (aiState is null) AIInit();
        else aiState.Update();
        TargetCheck();
        MoveByNav();
        if (!agentIsStop) KeepDistanceToRacers();
    }

    private void Begin(TargetType type, Action<bool>? onFinished)
    {
        targetType = type;
        arrivedCallback = onFinished;
        needResetDest = true;
    }

    private void TargetCheck()
    {
        switch (targetType)
        {
            case TargetType.Brick when !targetBrick.IsAlive() || targetBrick.state != BridgeRaceBrick.BrickState.GROUND:
            case TargetType.Door when !targetDoor.IsAlive():
                ClearTarget(false);
                break;
            case TargetType.Transform when targetTransform is { Object.IsAlive: true } place
                && Vector3.Distance(followPoint, place.Position) > MinTargetMovement:
                needResetDest = true;
                break;
            case TargetType.Transform or TargetType.Position when !needResetDest
                && Vector3.Distance(Transform.Position, navTargetPoint) < ArrivalDistance:
                ClearTarget(true);
                break;
        }
    }

    /// <summary>Moves the resident away from racers who are too close, so that they don't overlap on the screen.</summary>
    private void KeepDistanceToRacers()
    {
        var position = Transform.Position;
        var direction = Vector3.Zero;
        foreach (var racer in subGame?.Players ?? [])
        {
            var offset = position - racer.Transform.Position;
            if (racer == this || offset.Length() >= Room) continue;
            // If two racers stand in exactly the same place, push them to opposite sides.
            direction += Maths.Normalize(
                (offset with { Y = 0 }) + (playerData.uid < racer.playerData.uid ? 0.01f : -0.01f) * Transform.Right);
        }
        if (direction == default) return;
        // Don't snap to the nearest ground. On stairs, it may be a lower step, and the resident would never reach the top.
        var newPosition = position + Maths.Normalize(direction) * MoveAsideSpeed * World.Time.Delta;
        if (World.Navigation.FindNearest(newPosition, MinTargetMovement, out _)) Transform.Position = newPosition;
    }

    private void MoveByNav()
    {
        if (inFreeze() || subGame?.GameActing != true)
        {
            if (agentIsStop) return;
            AgentStop();
            needResetDest = true;
            SetSpeed(0);
            return;
        }
        if (needResetDest && !TryFindPathToTarget()) return;
        SetSpeed(MathF.Round(Maths.Lerp(_speed, agent!.Velocity.Length(), World.Time.Delta * SpeedChangeRate), 3));
    }

    /// <summary>Finds a new path to the resident's target. Returns false if the target no longer exists.</summary>
    private bool TryFindPathToTarget()
    {
        Vector3? goal = targetType switch
        {
            TargetType.Brick => targetBrick.IsAlive() ? targetBrick.Transform.Position : null,
            TargetType.Door => targetDoor.IsAlive() ? targetDoor.Transform.Position : null,
            TargetType.Transform => targetTransform is { Object.IsAlive: true } place ? place.Position : null,
            _ => targetPoint,
        };
        if (goal is not { } point)
        {
            ClearTarget(false);
            return false;
        }
        if (targetType != TargetType.None) followPoint = point;
        if (targetType != TargetType.None && GetNearestPosition(followPoint, out var ground))
        {
            if (agentIsStop) AgentStart();
            navTargetPoint = ground;
            agent!.Destination = agentIsStop ? null : ground;
        }
        else if (!agentIsStop) AgentStop();
        needResetDest = false;
        return true;
    }
}
