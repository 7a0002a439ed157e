namespace Client;

/// <summary>Walking by itself: to a spot, to a thing, or after somebody.</summary>
public sealed partial class SelfPlayer
{
    private const float MinPlayerDistance = 0.55f;
    private const float LongestStep = 1f / 60;

    /// <summary>So far apart two can stand and both names be read.</summary>
    private const float ElbowRoom = 1.2f;
    private const float SideSpeed = 1.5f;
    private const float SeatRoom = 2.6f;

    /// <summary>Longer than anybody needs to get out of the others' way.</summary>
    private const float LongestAside = 2;
    private const float Margin = 0.05f;
    private const float LongestPass = 0.7f;

    /// <summary>Long enough to see whether the other goes.</summary>
    private const float LongestWait = 2;

    /// <summary>Long enough to come past a treasure box.</summary>
    private const float DetourTime = 0.45f;

    /// <summary>Who gets on more slowly, sliding along a box, may not come past it in time.</summary>
    private const float LeastHeadway = 0.4f;

    /// <summary>Whoever has walked for so long and is still within reach of where they were gets nowhere, unless a friend is slow.</summary>
    private const double LongestInVain = 3;
    private const float ReachInVain = 5;
    private const float ReachAfterFriend = 2;

    private static readonly float[] Sides = [90, -90, 180, 0];
    private static readonly float[] RoundSeat = [0, 30, 60, 90, 120, 150, 180, 210, 240, 270, 300, 330];

    private TargetType targetType;
    private Player? targetPlayer;
    private Transform? targetTransform;
    private Collider? targetCollider;
    private Vector3 targetPos;
    private Action? arrivedCallback;
    private bool isShownTheWay;

    /// <summary>For so long the player has stepped aside since they came to their friend.</summary>
    private float aside;

    /// <summary>For so long the player and somebody else have stood in one spot.</summary>
    private float crowded;

    /// <summary>How much longer the player goes sideways, and to which side.</summary>
    private float detour;
    private int detourSide = 1;

    /// <summary>Where the player was when they last got anywhere.</summary>
    private (Vector3 Place, double Time) progress;

    /// <summary>Where a friend is out of reach: whoever follows them goes on once they come away from there.</summary>
    private Vector3? outOfReach;

    public enum TargetType
    {
        None = 0,
        Player = 1,
        Transform = 2,
        Position = 3,
        Collider = 4,
    }

    public bool IsFollowing() => targetType != TargetType.None;

    /// <summary>Goes to what the player may not see from here: a place that they are led to, or somebody far off.</summary>
    public bool IsLed => !IsFrozen && (isShownTheWay || (targetType == TargetType.Player && followByAgent));

    public bool IsFollowing(Player player) => targetType == TargetType.Player && targetPlayer == player;

    private bool WaitsForFriend => outOfReach is { } place && targetPlayer.IsAlive()
        && Vector3.Distance(place, targetPlayer.Transform.Position) < ReachAfterFriend / 2;

    public void FollowPlayer(Player? player)
    {
        if (player is null && targetType != TargetType.Player) return;
        ClearTarget();
        if (player is null) return;
        targetType = TargetType.Player;
        targetPlayer = player;
    }

    public void GoToTarget(Transform target, Action? callback)
    {
        ClearTarget();
        (targetType, targetTransform, arrivedCallback) = (TargetType.Transform, target, callback);
    }

    public void GoToTarget(Collider target, Action? callback)
    {
        ClearTarget();
        (targetType, targetCollider, arrivedCallback) = (TargetType.Collider, target, callback);
    }

    public void GoToPosition(Vector3 position, Action? callback)
    {
        ClearTarget();
        (targetType, targetPos, arrivedCallback) = (TargetType.Position, position, callback);
    }

    /// <summary>Walks to a place that the player has not pointed at: the camera shows them the way.</summary>
    public void BeLedTo(Vector3 position, Action? callback = null)
    {
        GoToPosition(position, callback);
        isShownTheWay = true;
    }

    public void ClearTarget()
    {
        targetType = TargetType.None;
        progress = (Transform.Position, World.Time.Now);
        isShownTheWay = false;
        (targetPlayer, targetTransform, targetCollider, arrivedCallback, outOfReach) = (null, null, null, null, null);
    }

    /// <summary>Stops, and gives back what goes on from there.</summary>
    public Action TakeWay()
    {
        var way = (targetType, targetPlayer, targetTransform, targetCollider, targetPos, arrivedCallback, isShownTheWay);
        ClearTarget();
        return () => (targetType, targetPlayer, targetTransform, targetCollider, targetPos, arrivedCallback, isShownTheWay) = way;
    }

    /// <summary>Where the walk leads; none, and the walk ends, when that is gone.</summary>
    private Vector3? FindTargetPoint()
    {
        Vector3? point = targetType switch
        {
            TargetType.Player when targetPlayer.IsAlive() =>
                targetPlayer.IsInBoat ? targetPlayer.TakeBoatPos : MeetingPlace,
            TargetType.Transform when targetTransform!.Object.IsAlive => targetTransform.Position,
            TargetType.Collider when targetCollider.IsAlive() => targetCollider.ClosestPoint(Transform.Position),
            // Friends who are led to one place stop side by side.
            TargetType.Position => isShownTheWay ? FindRoom(targetPos, FindWhoIsAt(targetPos)?.Transform.Forward) : targetPos,
            _ => null,
        };
        if (point is null) ClearTarget();
        return point;
    }

    private float Towards(Vector3 point)
    {
        var way = point - Transform.Position;
        return (way with { Y = 0 }).LengthSquared() < 1e-6f ? _targetRotation : Angle.YawOf(way);
    }

    private float StopDistance => targetType switch
    {
        // Braking leads a little farther, and not into the friend.
        TargetType.Player => Beside + MoveSpeed / SpeedChangeRate,
        TargetType.Collider => radius + 1.1f,
        _ => MinPlayerDistance,
    };

    /// <summary>The bench or swing that the friend sits on: who follows them neither sways with it nor stands in its way.</summary>
    private ParkChairControl? FriendSeat => targetPlayer!.Transform.Parent?.Object.GetAbove<ParkChairControl>();

    private Transform FriendPlace => FriendSeat?.Transform ?? targetPlayer!.Transform;

    /// <summary>Nobody runs along below a wheel or after a train: who is on a ride is waited for where they got on.</summary>
    private Vector3 MeetingPlace =>
        FriendSeat is null && targetPlayer!.IsCarried ? targetPlayer.playerData.position : FriendPlace.Position;

    private float Beside => FriendSeat is null ? radius + targetPlayer!.radius + 0.1f : SeatRoom;

    private float Measure(Vector3 point)
    {
        var way = point - Transform.Position;
        return targetType == TargetType.Player ? (way with { Y = 0 }).Length() : way.Length();
    }

    /// <summary>
    /// Neither in the friend nor behind their back, before their camera. When others have come to the same friend, too, they stand
    /// abreast, so that all names can be read. Friends who follow each other would make room for one another without end.
    /// </summary>
    private void StandBeside(float delta)
    {
        var isTooNear = Measure(MeetingPlace) < Beside - 2 * Margin;
        if (aside >= LongestAside
            || !(isTooNear || IsBehindFriend() || HasNeighbour(Transform.Position, static (_, distance) => distance < ElbowRoom)))
            return;
        foreach (var place in FindPlaces())
        {
            // The friend may have a wall there, or a step.
            if (!World.Navigation.FindNearest(place, Room / 4, out var ground)) continue;
            var way = ground - Transform.Position;
            if (HasNeighbour(place, (other, distance) => distance < ElbowRoom / 2 && IsFirst(other, distance, way.Length()))) continue;
            _controller.Move(Maths.MoveTowards(default, way with { Y = 0 }, SideSpeed * delta) + new Vector3(0, _verticalVelocity, 0) * delta);
            if (way.Length() > Margin) aside += delta;
            return;
        }
    }

    /// <summary>Whoever came from the friend's side would hide them with their own back: they look where the friend does.</summary>
    private void LookWithFriend()
    {
        if (!targetPlayer!.IsCarried) CameraController.Instance?.ShowAbreast(FriendPlace.Forward);
    }

    private bool IsBehindFriend() =>
        FriendSeat is null && Vector3.Dot(FriendPlace.Forward, Transform.Position - MeetingPlace) < -Beside / 4;

    /// <summary>Where people stroll nobody stays standing in somebody, except for whoever rides or plays there.</summary>
    private Player? FindWhoIsStoodIn()
    {
        if (agent is null || !grounded || _speed > 0 || IsCarried || freezeMove || (IsFollowing() && !IsFrozen && aside < LongestAside) || manager.IsBusy) return null;
        foreach (var other in manager.OtherPlayers.Values)
            if (other is { IsCarried: false, playerData.speed: 0 } && Vector3.Distance(other.playerData.position, Transform.Position) < Room / 2)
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
        PutAt(FindRoom(other.playerData.position, other.Transform.Forward));
        ShowWayFrom(from);
    }

    /// <summary>At the friend's sides; round a bench or swing the nearest first, as the way to its other side leads through it.</summary>
    private IEnumerable<Vector3> FindPlaces()
    {
        var friend = FriendPlace;
        return FriendSeat is null ? Sides.Chunk(2).SelectMany(pair => pair.Select(At).OrderBy(Far)) : RoundSeat.Select(At).OrderBy(Far);

        float Far(Vector3 place) => Vector3.Distance(place, Transform.Position);

        Vector3 At(float turn) => MeetingPlace + Vector3.Transform(friend.Forward, Angle.Yaw(turn)) * (Beside - Margin);
    }

    /// <summary>
    /// What has fallen from the sky is on no map: who runs against it goes past it, and next time on the other side, where there may be
    /// more room.
    /// </summary>
    private bool GoPast()
    {
        if (detour <= 0)
        {
            if (_controller.Headway > LeastHeadway || _speed < MoveSpeed / 2) return false;
            (detour, detourSide) = (DetourTime, -detourSide);
        }
        detour -= World.Time.Delta;
        // From there another way leads on; the old one may lead back round the corner.
        agent?.Destination = null;
        var side = Vector3.Transform(Vector3.UnitX, Transform.Rotation) * (detourSide * MoveSpeed);
        _controller.Move((side + new Vector3(0, _verticalVelocity, 0)) * World.Time.Delta);
        return true;
    }

    /// <summary>What the player is sent to may lie behind a fence, or too high: they don't run against it for ever.</summary>
    private void StopInVain()
    {
        var now = (Place: Transform.Position, Time: World.Time.Now);
        var reach = targetType == TargetType.Player ? ReachAfterFriend : ReachInVain;
        if (!IsFollowing() || _speed == 0 || Vector3.Distance(now.Place, progress.Place) > reach) progress = now;
        else if (now.Time - progress.Time < LongestInVain) return;
        else if (targetPlayer is { } friend) outOfReach = friend.Transform.Position;
        else ClearTarget();
    }

    /// <summary>Whoever is nearer gets a place, and of two who stand in one spot the one who has been a player for longer.</summary>
    private bool IsFirst(Player other, float theirs, float own) =>
        theirs < own + (other.playerData.uid < playerData.uid ? Margin : -Margin);

    /// <summary>Whether this holds for anybody but the friend, and their distance from a place.</summary>
    private bool HasNeighbour(Vector3 place, Func<Player, float, bool> condition) => manager.OtherPlayers.Values.Any(
        other => other != targetPlayer && other.IsAlive() && condition(other, Vector3.Distance(other.Transform.Position, place)));

    /// <summary>Takes a long frame in several steps: whoever has a slow screen comes to stand as near as others do.</summary>
    private void WalkToTarget()
    {
        var steps = Math.Max(MathF.Round(World.Time.Delta / LongestStep), 1);
        for (var i = 0; i < steps && IsFollowing(); i++) StepToTarget(World.Time.Delta / steps);
    }

    private void StepToTarget(float delta)
    {
        if (FindTargetPoint() is not { } point) return;
        if (Measure(point) > StopDistance)
        {
            aside = 0;
            Walk(GetCurrentMaxSpeed(), 1, delta);
        }
        else if (_speed > 0)
        {
            Walk(0, 1, delta);
            if (_speed == 0 && targetType == TargetType.Player) LookWithFriend();
        }
        else if (grounded && _verticalVelocity < 0)
        {
            var arrived = arrivedCallback;
            // Who follows somebody goes on when they do.
            if (arrived is not null || targetType != TargetType.Player) ClearTarget();
            else StandBeside(delta);
            arrived?.Invoke();
        }
        else
        {
            Walk(GetCurrentMaxSpeed(), 1, delta);
        }
    }
}
