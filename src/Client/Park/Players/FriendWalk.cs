namespace Client;

/// <summary>Makes the player follow a friend: walk to them, stop beside them, and walk on when they do.</summary>
internal sealed class FriendWalk(SelfPlayer walker, Player friend) : Walk(walker, null)
{
    private const float SeatRoom = 2.6f;
    private const float Margin = 0.05f;

    /// <summary>
    /// Seconds after which the player stops making room for others. Otherwise, friends who follow each other would never stand still.
    /// </summary>
    private const float MaxMakeRoomTime = 2;

    /// <summary>Seconds that the player has spent making room for others since they reached the friend.</summary>
    private float aside;

    /// <summary>Where the friend stood when the player couldn't reach them. The player waits until the friend moves.</summary>
    private Vector3? outOfReach;

    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Player;

    public Player Friend => friend;

    public bool IsWaiting =>
        outOfReach is { } place && friend.IsAlive() && Vector3.Distance(place, friend.Transform.Position) < StuckRange / 2;

    /// <summary>Whether the player has stopped making room for others.</summary>
    public bool IsSettled => aside >= MaxMakeRoomTime;

    /// <summary>The distance from the friend at which the player starts to brake.</summary>
    public override float StopDistance => Beside + Walker.BrakingDistance;

    protected override float StuckRange => 2;

    /// <summary>The bench or swing on which the friend is sitting, or null if there is none.</summary>
    private ParkChairControl? Seat => friend.Transform.Parent?.Object.GetAbove<ParkChairControl>();

    private float Beside => Seat is null ? Walker.radius + friend.radius + 0.1f + (HasNeighbours ? StandingPlaces.ElbowRoom : 0) : SeatRoom;

    /// <summary>Whether at least two others already stand beside the friend. The player then stops farther away.</summary>
    private bool HasNeighbours
    {
        get
        {
            var place = friend.Transform.Position;
            var near = MathF.Min(GetDistanceTo(place), StandingPlaces.ElbowRoom);
            return Walker.FindStandingPeople(friend).Count(other => Vector3.Distance(other.Place, place) < near) >= 2;
        }
    }

    /// <summary>Where the friend is standing or sitting. If the friend is on a ride, the player waits where the friend got on.</summary>
    private StandingPerson StandingFriend
    {
        get
        {
            var seat = Seat;
            var at = seat?.Transform ?? friend.Transform;
            return new(seat is null && friend.IsCarried ? friend.playerData.position : at.Position, at.Forward, HasCamera: seat is null);
        }
    }

    public override Vector3? FindGoal() =>
        !friend.IsAlive() || DataManager.Instance.byBanList.Contains(friend.playerData.uid) ? null
        : friend.IsInBoat ? friend.TakeBoatPos
        : friend is { IsCarried: false, playerData.speed: > 0 } ? FindPositionBesideFriend()
        : StandingFriend.Place;

    /// <summary>
    /// Returns a position beside the walking friend. Behind them, the player would block the view of the friend's camera.
    /// </summary>
    private Vector3 FindPositionBesideFriend()
    {
        var standingFriend = StandingFriend;
        var (ground, position) = (Walker.World.Navigation.Ground, Walker.Transform.Position);
        return StandingPlaces.FindPlaceBeside(ground, standingFriend, StandingPlaces.ElbowRoom, position, Walker.FindStandingPeople(friend))
            ?? standingFriend.Place;
    }

    public override float GetDistanceTo(Vector3 goal) => ((goal - Walker.Transform.Position) with { Y = 0 }).Length();

    /// <summary>Makes the player wait until the friend moves, because the player can't reach them.</summary>
    public void WaitForFriend() => outOfReach = friend.Transform.Position;

    public void ResetMakeRoomTime() => aside = 0;

    /// <summary>Turns the camera so that the player and the friend don't hide each other.</summary>
    public void ShowSideBySide()
    {
        if (!friend.IsCarried) CameraController.Instance?.ShowPlayersSideBySide(StandingFriend.Facing);
    }

    /// <summary>Returns a position where the player doesn't hide others, or null if the player should stay.</summary>
    public Vector3? FindBetterPosition(float deltaSeconds)
    {
        var (position, standingFriend) = (Walker.Transform.Position, StandingFriend);
        var others = Walker.FindStandingPeople(friend);
        // Keep a minimum distance, because characters' heads are wider than their collision shapes.
        var distance = MathF.Max(Beside, StandingPlaces.Room);
        var isWellPlaced = GetDistanceTo(standingFriend.Place) >= distance - 2 * Margin
            && !(standingFriend.HasCamera && MathF.Abs(Vector3.Dot(standingFriend.Facing, position - standingFriend.Place)) > distance / 4)
            && !others.Exists(other => Vector3.Distance(other.Place, position) < StandingPlaces.ElbowRoom);
        if (IsSettled || isWellPlaced
            || StandingPlaces.FindPlaceBeside(
                Walker.World.Navigation.Ground, standingFriend, distance - Margin, position, others, isNear: true) is not { } place)
            return null;
        if (Vector3.Distance(place, position) <= Margin) return null;
        aside += deltaSeconds;
        return place;
    }
}
