namespace Client;

/// <summary>Makes the player follow a friend: walk to them, stop beside them, and walk on when they do.</summary>
internal sealed class FriendWalk(SelfPlayer walker, Player friend) : Walk(walker, null)
{
    private const float SeatRoom = 2.6f;
    private const float Margin = 0.05f;

    /// <summary>
    /// Seconds after which the player stops making room for others. Otherwise, friends who follow each other would never stand still.
    /// </summary>
    private const float LongestAside = 2;

    /// <summary>Seconds that the player has spent making room for others since they reached the friend.</summary>
    private float aside;

    /// <summary>
    /// Where the friend was when the player couldn't reach them. The player waits until the friend has moved away from there.
    /// </summary>
    private Vector3? outOfReach;

    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Player;

    public Player Friend => friend;

    public bool Waits => outOfReach is { } place && friend.IsAlive() && Vector3.Distance(place, friend.Transform.Position) < Reach / 2;

    /// <summary>Whether the player has found their place beside the friend.</summary>
    public bool IsSettled => aside >= LongestAside;

    /// <summary>The distance from the friend at which the player starts to brake.</summary>
    public override float StopDistance => Beside + Walker.BrakingDistance;

    protected override float Reach => 2;

    /// <summary>The bench or swing on which the friend sits, or null if there is none.</summary>
    private ParkChairControl? Seat => friend.Transform.Parent?.Object.GetAbove<ParkChairControl>();

    private float Beside => Seat is null ? Walker.radius + friend.radius + 0.1f + (HasNeighbours ? StandingPlaces.ElbowRoom : 0) : SeatRoom;

    /// <summary>Whether two people already stand beside the friend. The player then stops farther away, next to one of them.</summary>
    private bool HasNeighbours
    {
        get
        {
            var place = friend.Transform.Position;
            var near = MathF.Min(Measure(place), StandingPlaces.ElbowRoom);
            return Walker.FindStanders(friend).Count(other => Vector3.Distance(other.Place, place) < near) >= 2;
        }
    }

    /// <summary>
    /// Where the friend stands or sits. During a ride, this is the place where they got on, so that the player waits there.
    /// </summary>
    private StandingPerson Stander
    {
        get
        {
            var seat = Seat;
            var at = seat?.Transform ?? friend.Transform;
            return new(seat is null && friend.IsCarried ? friend.playerData.position : at.Position, at.Forward, Watches: seat is null);
        }
    }

    public override Vector3? FindGoal() =>
        !friend.IsAlive() || DataManager.Instance.byBanList.Contains(friend.playerData.uid) ? null
        : friend.IsInBoat ? friend.TakeBoatPos
        : friend is { IsCarried: false, playerData.speed: > 0 } ? FindPlaceAlong()
        : Stander.Place;

    /// <summary>
    /// Returns a position beside the walking friend. Behind them, the player would block the view of the friend's camera.
    /// </summary>
    private Vector3 FindPlaceAlong()
    {
        var with = Stander;
        var (ground, here) = (Walker.World.Navigation.Ground, Walker.Transform.Position);
        return StandingPlaces.FindBeside(ground, with, StandingPlaces.ElbowRoom, here, Walker.FindStanders(friend)) ?? with.Place;
    }

    public override float Measure(Vector3 goal) => ((goal - Walker.Transform.Position) with { Y = 0 }).Length();

    /// <summary>Makes the player wait, because they can't reach the friend. They walk on when the friend moves.</summary>
    public void GiveUp() => outOfReach = friend.Transform.Position;

    public void SetOut() => aside = 0;

    /// <summary>Turns the camera so that the player and the friend don't hide each other.</summary>
    public void LookAlong()
    {
        if (!friend.IsCarried) CameraController.Instance?.ShowSideBySide(Stander.Ahead);
    }

    /// <summary>
    /// Returns a position where the player and the people around don't hide each other. Returns null if they already stand well, or have
    /// tried for too long.
    /// </summary>
    public Vector3? FindStep(float delta)
    {
        var (here, with) = (Walker.Transform.Position, Stander);
        var others = Walker.FindStanders(friend);
        // Keep a minimum distance, because characters' heads are wider than their collision shapes.
        var apart = MathF.Max(Beside, StandingPlaces.Room);
        var isWell = Measure(with.Place) >= apart - 2 * Margin
            && !(with.Watches && MathF.Abs(Vector3.Dot(with.Ahead, here - with.Place)) > apart / 4)
            && !others.Exists(other => Vector3.Distance(other.Place, here) < StandingPlaces.ElbowRoom);
        if (IsSettled || isWell
            || StandingPlaces.FindBeside(Walker.World.Navigation.Ground, with, apart - Margin, here, others, isNear: true) is not { } place)
            return null;
        if (Vector3.Distance(place, here) <= Margin) return null;
        aside += delta;
        return place;
    }
}
