namespace Client;

/// <summary>Makes the player walk to a position.</summary>
internal sealed class PlaceWalk(SelfPlayer walker, Vector3 place, Action? arrived) : Walk(walker, arrived)
{
    private const float ArrivalRange = 3;

    /// <summary>
    /// Distance from the destination at which a guided player stops, in units. It is short, so that friends end up side by side.
    /// </summary>
    private const float LedStopDistance = 0.3f;

    /// <summary>The largest distance between players who count as walking together, in units.</summary>
    private const float CompanionRange = 6;

    /// <summary>Players count as walking the same way if the cosine of the angle between their directions is at least this.</summary>
    private const float SameWay = 0.7f;

    /// <summary>Half the distance between two players who walk side by side, in units.</summary>
    private const float HalfDistance = 0.5f;
    private const float SamePositionRange = 0.2f;

    /// <summary>The offset from the path that keeps the player beside others who walk the same way.</summary>
    private Vector3 aside;

    /// <summary>The direction in which the player will look at the destination, or null if it isn't known.</summary>
    public Vector3? ViewDirection { get; init; }

    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Position;

    public override float StopDistance => IsShown ? LedStopDistance : base.StopDistance;

    public override Vector3? FindGoal()
    {
        // At the entrance of a ride, don't look for a free place, because the player is about to be asked about the ride anyway.
        if (!IsShown || GetDistanceTo(place) > ArrivalRange || Walker.IsRideEntrance(place)) return place;
        // Stop beside friends who were led to the same place.
        var ownPosition = Walker.World.Navigation.Ground.CanWalkStraight(place, place + GetStandingOffset(), out var beside)
            ? beside : place;
        var friend = Walker.FindStandingPeople().Find(other => Vector3.Distance(other.Place, ownPosition) < StandingPlaces.Room);
        return Walker.FindStandingPlace(ownPosition, ViewDirection ?? (friend.Facing == default ? null : friend.Facing));
    }

    /// <summary>Returns an offset from the destination, so that friends stand side by side when they look at it.</summary>
    private Vector3 GetStandingOffset()
    {
        if (ViewDirection is not { } sight) return aside;
        var right = Maths.Normalize(Vector3.Cross(Vector3.UnitY, sight));
        return right * (Vector3.Dot(right, aside) < 0 ? -aside.Length() : aside.Length());
    }

    /// <summary>
    /// Moves the player to the side of the path, so that players who walk the same way go side by side. Returns their distance to the right
    /// of the path, in units.
    /// </summary>
    public float UpdateSideOffset(Vector3 pathRight)
    {
        var (ahead, side) = (Vector3.Cross(pathRight, Vector3.UnitY), 0f);
        foreach (var other in GameManager.Instance.OtherPlayers.Values)
        {
            var offset = other.Transform.Position - Walker.Transform.Position;
            if (other is not { IsCarried: false, playerData.speed: > 0 }
                || offset.Length() > CompanionRange || Vector3.Dot(other.Transform.Forward, ahead) < SameWay)
                continue;
            var toTheRight = Vector3.Dot(offset, pathRight);
            var isRight = MathF.Abs(toTheRight) > SamePositionRange ? toTheRight > 0 : Walker.playerData.uid < other.playerData.uid;
            side += isRight ? -HalfDistance : HalfDistance;
        }
        aside = pathRight * side;
        return side;
    }
}
