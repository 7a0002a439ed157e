namespace Client;

/// <summary>The way to a friend, and along with them.</summary>
internal sealed class FriendWalk(SelfPlayer walker, Player friend) : Walk(walker, null)
{
    private const float SeatRoom = 2.6f;
    private const float Margin = 0.05f;

    /// <summary>Longer than anybody needs to get out of the others' way.</summary>
    private const float LongestAside = 2;

    /// <summary>For so long the player has stepped aside since they came to their friend.</summary>
    private float aside;

    /// <summary>Where the friend is out of reach: the player goes on once they come away from there.</summary>
    private Vector3? outOfReach;

    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Player;

    public Player Friend => friend;

    public bool Waits => outOfReach is { } place && friend.IsAlive() && Vector3.Distance(place, friend.Transform.Position) < Reach / 2;

    /// <summary>Has found their place beside the friend.</summary>
    public bool IsSettled => aside >= LongestAside;

    /// <summary>Braking leads a little farther, and not into the friend.</summary>
    public override float StopDistance => Beside + Walker.BrakingDistance;

    protected override float Reach => 2;

    /// <summary>The bench or swing that the friend sits on: who follows them neither sways with it nor stands in its way.</summary>
    private ParkChairControl? Seat => friend.Transform.Parent?.Object.GetAbove<ParkChairControl>();

    private float Beside => Seat is null ? Walker.radius + friend.radius + 0.1f + (HasNeighbours ? StandingPlaces.ElbowRoom : 0) : SeatRoom;

    /// <summary>Two stand at the friend's sides already: whoever comes next stands beside one of those.</summary>
    private bool HasNeighbours
    {
        get
        {
            var place = friend.Transform.Position;
            var near = MathF.Min(Measure(place), StandingPlaces.ElbowRoom);
            return Walker.FindStanders(friend).Count(other => Vector3.Distance(other.Place, place) < near) >= 2;
        }
    }

    /// <summary>Nobody runs along below a wheel or after a train: who is on a ride is waited for where they got on.</summary>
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
    /// Whoever walks along with a friend does so at their side: behind their back they would fill the friend's whole view.
    /// </summary>
    private Vector3 FindPlaceAlong()
    {
        var with = Stander;
        var (ground, here) = (Walker.World.Navigation.Ground, Walker.Transform.Position);
        return StandingPlaces.FindBeside(ground, with, StandingPlaces.ElbowRoom, here, Walker.FindStanders(friend)) ?? with.Place;
    }

    public override float Measure(Vector3 goal) => ((goal - Walker.Transform.Position) with { Y = 0 }).Length();

    /// <summary>The player waits, and goes on when the friend comes nearer.</summary>
    public void GiveUp() => outOfReach = friend.Transform.Position;

    public void SetOut() => aside = 0;

    /// <summary>Whoever came from the friend's side would hide them with their own back: they look where the friend does.</summary>
    public void LookAlong()
    {
        if (!friend.IsCarried) CameraController.Instance?.ShowSideBySide(Stander.Ahead);
    }

    /// <summary>
    /// Where to step from here: neither in the friend, nor behind their back or before their face, where one hides the other, nor so near
    /// to others who have come that one can't read all names. None when the player stands well, or has tried for long: friends who follow
    /// each other would make room for one another without end.
    /// </summary>
    public Vector3? FindStep(float delta)
    {
        var (here, with) = (Walker.Transform.Position, Stander);
        var others = Walker.FindStanders(friend);
        // Heads are wider than what people bump into each other with.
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
