namespace Client;

/// <summary>Walking by itself: to a spot, to a thing, or after somebody.</summary>
public sealed partial class SelfPlayer
{
    internal const float MinPlayerDistance = 0.55f;
    private const float LongestStep = 1f / 60;
    private const float SideSpeed = 1.5f;
    private const float LongestPass = 0.7f;

    /// <summary>Long enough to see whether the other goes.</summary>
    private const float LongestWait = 2;

    /// <summary>Long enough to come past a treasure box.</summary>
    private const float DetourTime = 0.45f;

    /// <summary>Who gets on more slowly, sliding along a box, may not come past it in time.</summary>
    private const float LeastHeadway = 0.4f;

    /// <summary>Where the player goes by themselves; none while they stand or steer.</summary>
    private Walk? walk;

    /// <summary>For so long the player and somebody else have stood in one spot.</summary>
    private float crowded;

    /// <summary>How much longer the player goes sideways, and to which side.</summary>
    private float detour;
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

    /// <summary>Goes to what the player may not see from here: a place that they are led to, or somebody far off.</summary>
    public bool IsLed => !IsFrozen && (walk is { IsShown: true } || (walk is FriendWalk && followByAgent));

    public bool IsFollowing(Player player) => targetPlayer == player;

    public void FollowPlayer(Player? player)
    {
        if (player is not null) walk = new FriendWalk(this, player);
        else if (walk is FriendWalk) ClearTarget();
    }

    public void GoToTarget(Transform target, Action? callback) => walk = new ThingWalk(this, target, callback);

    /// <param name="stretch">How much farther the player reaches when other things lie before it.</param>
    public void GoToTarget(Collider target, Action? callback, float stretch = 0) =>
        walk = new TouchWalk(this, target, callback) { Stretch = stretch };

    public void GoToPosition(Vector3 position, Action? callback) => walk = new PlaceWalk(this, position, callback);

    /// <summary>Walks to a place that the player has not pointed at: the camera shows them the way.</summary>
    /// <param name="sight">What the player will look at there, seen from the place.</param>
    public void BeLedTo(Vector3 position, Action? callback = null, Vector3? sight = null) =>
        walk = new PlaceWalk(this, position, callback) { IsShown = true, Sight = sight };

    public void ClearTarget() => walk = null;

    /// <summary>Stops, and gives back what goes on from there.</summary>
    public Action TakeWay()
    {
        var taken = walk;
        ClearTarget();
        return () => walk = taken;
    }

    /// <summary>Where the walk leads; none, and the walk ends, when that is gone.</summary>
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

    private float Towards(Vector3 point)
    {
        var way = point - Transform.Position;
        return (way with { Y = 0 }).LengthSquared() < 1e-6f ? _targetRotation : Angle.YawOf(way);
    }

    /// <summary>Where people stroll nobody stays standing in somebody, except for whoever rides or plays there.</summary>
    private Player? FindWhoIsStoodIn()
    {
        var isOnTheWay = IsFollowing() && !IsFrozen && walk is not FriendWalk { IsSettled: true };
        if (agent is null || !grounded || _speed > 0 || IsCarried || freezeMove || isOnTheWay || manager.IsBusy) return null;
        foreach (var other in manager.OtherPlayers.Values)
            if (other is { IsCarried: false, playerData.speed: 0 }
                && Vector3.Distance(other.playerData.position, Transform.Position) < StandingPlaces.Room / 2)
                return other;
        return null;
    }

    /// <summary>
    /// Steps aside from somebody who is not only passing. Two who did so at once would meet again: one goes, the other waits for it. Who is
    /// asked something on their way goes on after it.
    /// </summary>
    private void MakeRoom()
    {
        var other = FindWhoIsStoodIn();
        crowded = other is null ? 0 : crowded + World.Time.Delta;
        if (other is null || crowded < (playerData.uid < other.playerData.uid ? LongestPass : LongestWait)) return;
        crowded = 0;
        var from = FigurePlace;
        PutAt(FindStandingPlace(other.playerData.position, other.Transform.Forward));
        ShowWayFrom(from);
    }

    /// <summary>
    /// What has fallen from the sky is on no map: who runs against it goes past it, and next time on the other side, where there may be
    /// more room.
    /// </summary>
    private bool GoPast()
    {
        if (detour <= 0)
        {
            if (_controller.Headway > LeastHeadway || _speed < MoveSpeed / 2 || walk!.ReachOver()) return false;
            (detour, detourSide) = (DetourTime, -detourSide);
        }
        detour -= World.Time.Delta;
        // From there another way leads on; the old one may lead back round the corner.
        agent?.Destination = null;
        var side = Vector3.Transform(Vector3.UnitX, Transform.Rotation) * (detourSide * MoveSpeed);
        _controller.Move((side + new Vector3(0, _verticalVelocity, 0)) * World.Time.Delta);
        return true;
    }

    private void StopInVain()
    {
        if (walk?.IsInVain(_speed) != true) return;
        if (walk is FriendWalk friend)
        {
            friend.GiveUp();
            return;
        }
        // Who is led somewhere and finds it crowded looks at it from there.
        var arrived = walk.IsShown ? walk.Arrived : null;
        ClearTarget();
        arrived?.Invoke();
    }

    /// <summary>Takes a long frame in several steps: whoever has a slow screen comes to stand as near as others do.</summary>
    private void WalkToTarget()
    {
        var steps = Math.Max(MathF.Round(World.Time.Delta / LongestStep), 1);
        for (var i = 0; i < steps && IsFollowing(); i++) StepToTarget(World.Time.Delta / steps);
    }

    private void StepToTarget(float delta)
    {
        if (FindTargetPoint() is not { } point) return;
        var along = walk as FriendWalk;
        if (walk!.Measure(point) > walk.StopDistance)
        {
            along?.SetOut();
            Walk(GetCurrentMaxSpeed(), 1, delta);
        }
        else if (_speed > 0)
        {
            Walk(0, 1, delta);
            if (_speed == 0) along?.LookAlong();
        }
        else if (grounded && _verticalVelocity < 0)
        {
            // Who follows somebody goes on when they do.
            if (along is null)
            {
                var arrived = walk.Arrived;
                ClearTarget();
                arrived?.Invoke();
            }
            else if (along.FindStep(delta) is { } place)
            {
                var way = (place - Transform.Position) with { Y = 0 };
                _controller.Move(Maths.MoveTowards(default, way, SideSpeed * delta) + new Vector3(0, _verticalVelocity, 0) * delta);
            }
        }
        else
        {
            Walk(GetCurrentMaxSpeed(), 1, delta);
        }
    }
}
