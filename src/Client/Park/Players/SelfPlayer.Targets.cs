namespace Client;

/// <summary>Makes the player's character walk by itself: to a position, to an object, or after another player.</summary>
public sealed partial class SelfPlayer
{
    internal const float MinPlayerDistance = 0.55f;
    private const float MaxStepTime = 1f / 60;
    private const float SideSpeed = 1.5f;
    private const float StepAsideDelay = 0.7f;

    /// <summary>How often a player who stands still steps aside. Otherwise, others could push them through the whole park.</summary>
    private const int MaxStepsAside = 3;

    /// <summary>Seconds that the player with the higher uid waits before stepping aside, so that the other player can go first.</summary>
    private const float LateStepAsideDelay = 2;

    /// <summary>Seconds for which the player walks sideways around an obstacle. This is long enough for a treasure box.</summary>
    private const float DetourTime = 0.45f;

    /// <summary>A player counts as blocked if they cover less than this share of the intended distance.</summary>
    private const float MinProgress = 0.4f;

    /// <summary>The walk that the player's character is making by itself, or null if it is standing or being steered.</summary>
    private Walk? walk;

    /// <summary>Seconds that this player has stood in the same spot as another player.</summary>
    private float crowdedTime;

    /// <summary>How often this player has stepped aside since they last walked.</summary>
    private int stepsAside;

    /// <summary>How much longer the player will walk sideways around an obstacle, in seconds.</summary>
    private float detourTimeLeft;
    private int detourSide = 1;

    public enum TargetType
    {
        None = 0,
        Player = 1,
        Transform = 2,
        Position = 3,
        Collider = 4,
    }

    public TargetType targetType => walk?.Type ?? TargetType.None;

    public Player? targetPlayer => (walk as FriendWalk)?.Friend;

    internal float BrakingDistance => MoveSpeed / SpeedChangeRate;

    public bool IsFollowing() => walk is not null;

    /// <summary>Whether the player is walking to a place that they may not see yet. The camera then shows them the way.</summary>
    public bool IsLed => !IsFrozen && (walk is { IsShown: true } || (walk is FriendWalk && followByAgent));

    public bool IsFollowing(Player player) => targetPlayer == player;

    public void FollowPlayer(Player? player)
    {
        if (player is not null) walk = new FriendWalk(this, player);
        else if (walk is FriendWalk) ClearTarget();
    }

    public void GoToTarget(Transform target, Action? callback) => walk = new ThingWalk(this, target, callback);

    /// <param name="extraReach">How much farther the player can reach if something is in front of the target, in units.</param>
    public void GoToTarget(Collider target, Action? callback, float extraReach = 0) =>
        walk = new TouchWalk(this, target, callback) { ExtraReach = extraReach };

    public void GoToPosition(Vector3 position, Action? callback) => walk = new PlaceWalk(this, position, callback);

    /// <summary>Leads the player to a place that they haven't clicked. The camera shows them the way.</summary>
    /// <param name="viewDirection">The direction in which the player will look when they arrive.</param>
    public void LeadTo(Vector3 position, Action? callback = null, Vector3? viewDirection = null) =>
        walk = new PlaceWalk(this, position, callback) { IsShown = true, ViewDirection = viewDirection };

    public void ClearTarget() => walk = null;

    /// <summary>Stops the player's current walk. Returns an action that continues it.</summary>
    public Action PauseWalk()
    {
        var pausedWalk = walk;
        ClearTarget();
        return () => walk = pausedWalk;
    }

    /// <summary>Returns where the current walk leads, or null if there is none. The walk ends if its target has disappeared.</summary>
    private Vector3? FindTargetPoint()
    {
        var point = walk?.FindGoal();
        if (point is null)
        {
            if (targetPlayer is { } friend) Util.ShowFlyText($"{friend.playerData.nick_name}走了，不再跟随", 2);
            ClearTarget();
        }
        return point;
    }

    private float GetYawTo(Vector3 point)
    {
        var offset = point - Transform.Position;
        return (offset with { Y = 0 }).LengthSquared() < 1e-6f ? _targetRotation : Angle.GetYaw(offset);
    }

    /// <summary>
    /// Returns a player who is standing in the same spot, or null. Always returns null while this player is walking or on a ride.
    /// </summary>
    private Player? FindOverlappingPlayer()
    {
        var isOnTheWay = IsFollowing() && !IsFrozen && walk is not FriendWalk { IsSettled: true };
        if (agent is null || !grounded || _speed > 0 || IsCarried || freezeMove || isOnTheWay || manager.IsBusy) return null;
        foreach (var other in manager.OtherPlayers.Values)
            if (other is { IsCarried: false, playerData.speed: 0 }
                && Vector3.Distance(other.playerData.position, Transform.Position) < StandingPlaces.Room / 2)
                return other;
        return null;
    }

    /// <summary>Makes the player step aside after standing in the same spot as another player for a while.</summary>
    private void StepAsideIfCrowded()
    {
        if (_speed > 0) stepsAside = 0;
        var other = stepsAside < MaxStepsAside ? FindOverlappingPlayer() : null;
        crowdedTime = other is null ? 0 : crowdedTime + World.Time.Delta;
        if (other is null || crowdedTime < (playerData.uid < other.playerData.uid ? StepAsideDelay : LateStepAsideDelay)) return;
        crowdedTime = 0;
        stepsAside++;
        var from = FigurePose;
        TeleportTo(FindStandingPlace(other.playerData.position, other.Transform.Forward));
        AnimateFigureFrom(from);
    }

    /// <summary>
    /// Makes the player walk sideways around an obstacle that isn't on the navigation map, such as a treasure box. Returns false if there
    /// is no such obstacle.
    /// </summary>
    private bool WalkAroundObstacle()
    {
        if (detourTimeLeft <= 0)
        {
            if (_controller.MoveProgress > MinProgress || _speed < MoveSpeed / 2 || walk!.CanReachAcrossObstacle()) return false;
            (detourTimeLeft, detourSide) = (DetourTime, -detourSide);
        }
        detourTimeLeft -= World.Time.Delta;
        // Look for a new path, because the old one may lead back to the obstacle.
        agent?.Destination = null;
        var side = Vector3.Transform(Vector3.UnitX, Transform.Rotation) * (detourSide * MoveSpeed);
        _controller.Move((side + new Vector3(0, _verticalVelocity, 0)) * World.Time.Delta);
        return true;
    }

    private void StopIfStuck()
    {
        if (walk?.IsStuck(_speed) != true) return;
        if (walk is FriendWalk friend)
        {
            friend.WaitForFriend();
            return;
        }
        // A crowd may keep a guided player from the exact destination. Count them as arrived, so that they still turn to look at it.
        var arrived = walk.IsShown ? walk.Arrived : null;
        ClearTarget();
        arrived?.Invoke();
    }

    /// <summary>Splits long frames into several steps. Otherwise, players with a low frame rate would stop in the wrong place.</summary>
    private void WalkToTarget()
    {
        var steps = Math.Max(MathF.Round(World.Time.Delta / MaxStepTime), 1);
        for (var i = 0; i < steps && IsFollowing(); i++) StepToTarget(World.Time.Delta / steps);
    }

    private void StepToTarget(float deltaSeconds)
    {
        if (FindTargetPoint() is not { } point) return;
        var friendWalk = walk as FriendWalk;
        if (walk!.GetDistanceTo(point) > walk.StopDistance)
        {
            friendWalk?.ResetMakeRoomTime();
            Walk(GetCurrentMaxSpeed(), 1, deltaSeconds);
        }
        else if (_speed > 0)
        {
            Walk(0, 1, deltaSeconds);
            if (_speed == 0) friendWalk?.ShowSideBySide();
        }
        else if (grounded && _verticalVelocity < 0)
        {
            // The walk is over, unless the player follows a friend who may walk on.
            if (friendWalk is null)
            {
                var arrived = walk.Arrived;
                ClearTarget();
                arrived?.Invoke();
            }
            else if (friendWalk.FindBetterPosition(deltaSeconds) is { } place)
            {
                var way = (place - Transform.Position) with { Y = 0 };
                _controller.Move(
                    Maths.MoveTowards(default, way, SideSpeed * deltaSeconds) + new Vector3(0, _verticalVelocity, 0) * deltaSeconds);
            }
        }
        else
        {
            Walk(GetCurrentMaxSpeed(), 1, deltaSeconds);
        }
    }
}
