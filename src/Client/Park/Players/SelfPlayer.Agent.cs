namespace Client;

/// <summary>Finds a path around obstacles when the player's character walks to a place by itself.</summary>
public sealed partial class SelfPlayer
{
    private const float MaxDirectDistance = 3;
    private const float StepHeight = 0.4f;
    private static readonly float[] DetectDistances = [0.5f, 1, 3, 10, 100];

    private readonly List<Vector3> corners = [];
    private NavAgent? agent;
    private bool followByAgent;
    private bool agentIsStop = true;

    public void AgentInit()
    {
        agent = Object.Add<NavAgent>();
        agent.TurnSpeed = 360;
        agent.Speed = MoveSpeed;
        agent.MovesObject = false;
        AgentStop();
    }

    public void AgentStart()
    {
        if (agent is null) return;
        followByAgent = agentIsStop = false;
        if (!agent.IsOnMesh)
        {
            AgentStop();
            return;
        }
        followByAgent = true;
        agent.IsStopped = false;
        agent.TurnsObject = true;
        // Keep the current speed, so that a player who is already walking doesn't stop for a moment.
        agent.Velocity = Transform.Forward * _speed;
    }

    public void AgentStop()
    {
        if (agent is null) return;
        agent.TurnsObject = false;
        agent.Velocity = default;
        agent.Destination = null;
        agent.IsStopped = agentIsStop = true;
    }

    /// <summary>Finds the nearest walkable ground around a point. Returns false if there is none within 100 units.</summary>
    public bool GetNearestPosition(Vector3 point, out Vector3 ground)
    {
        foreach (var distance in DetectDistances)
            if (World.Navigation.FindNearest(point, distance, out ground)) return true;
        ground = point;
        return false;
    }

    /// <summary>Returns how far the player still has to walk, in units, or 0 if they have no destination.</summary>
    public float GetDistanceWithFollowTarget() => FindTargetPoint() is { } point ? walk!.GetDistanceTo(point) - walk.StopDistance : 0;

    private void ChoosePathOrStraightLine()
    {
        var distance = agent is not null && IsFollowing() && !IsFrozen && !IsCarried ? GetDistanceWithFollowTarget() : 0;
        followByAgent = distance > MaxDirectDistance || (distance > 0 && !IsPathStraight());
        if (followByAgent && agentIsStop) AgentStart();
        else if (!followByAgent && !agentIsStop) AgentStop();
    }

    /// <summary>Returns whether the player can walk straight to the destination, without obstacles such as a fence.</summary>
    private bool IsPathStraight() =>
        FindTargetPoint() is not { } point
            || !GetNearestPosition(point, out var ground)
            || !World.Navigation.FindPath(Transform.Position, ground, corners)
            || corners.Count <= 2;

    private void WalkAlongPath()
    {
        if (FindTargetPoint() is { } point && GetNearestPosition(point, out var ground))
        {
            agent!.Destination = ground;
            // There is no path down from an object that the player has jumped on. Let them walk straight over its edge.
            if (Transform.Position.Y > ground.Y + StepHeight && (agent.IsStopped || agent.IsAtEnd))
            {
                agent.IsStopped = true;
                TurnSmoothlyTo(GetYawTo(ground));
                Walk(GetCurrentMaxSpeed(), 1, World.Time.Delta);
                return;
            }
            // Once the player is back on the ground, look for a new path.
            if (agent.IsStopped) AgentStart();
            agent.SideOffset = walk is PlaceWalk placeWalk ? placeWalk.UpdateSideOffset(agent.Right) : 0;
        }
        _targetRotation = Transform.Angles.Y;
        var delta = World.Time.Delta;
        var velocity = agent!.Velocity;
        _speed = MathF.Round(Maths.Lerp(_speed, velocity.Length(), delta * SpeedChangeRate), 3);
        _controller.Move((velocity + new Vector3(0, _verticalVelocity, 0)) * delta);
        SetWalkAnimationSpeed(_speed);
    }
}
