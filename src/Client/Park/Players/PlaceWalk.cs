namespace Client;

/// <summary>The way to a place.</summary>
internal sealed class PlaceWalk(SelfPlayer walker, Vector3 place, Action? arrived) : Walk(walker, arrived)
{
    private const float Near = 3;

    /// <summary>Friends who stand side by side come as near as this to their places, or they would hide each other.</summary>
    private const float Abreast = 0.3f;

    /// <summary>Seen late, friends who set out at once seem to be some way behind.</summary>
    private const float Company = 6;

    /// <summary>The least cosine between the ways of two who go the same way.</summary>
    private const float SameWay = 0.7f;

    /// <summary>Half of what is between two who go side by side.</summary>
    private const float HalfApart = 0.5f;
    private const float InOneSpot = 0.2f;

    /// <summary>How far beside the others' way the player goes.</summary>
    private Vector3 aside;

    /// <summary>Where they will look in the end, if that is known.</summary>
    public Vector3? Sight { get; init; }

    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Position;

    public override float StopDistance => IsShown ? Abreast : base.StopDistance;

    public override Vector3? FindGoal()
    {
        // At an entrance they are asked before they come to stand in anybody.
        if (!IsShown || Measure(place) > Near || Walker.IsEntrance(place)) return place;
        // Friends who are led to one place stop side by side.
        var mine = Walker.World.Navigation.Ground.CanStep(place, place + StandAside(), out var beside) ? beside : place;
        var friend = Walker.FindStanders().Find(other => Vector3.Distance(other.Place, mine) < StandingPlaces.Room);
        return Walker.FindStandingPlace(mine, Sight ?? (friend.Ahead == default ? null : friend.Ahead));
    }

    /// <summary>Who went side by side would stand one behind the other, once they turn to what they have come for.</summary>
    private Vector3 StandAside()
    {
        if (Sight is not { } sight) return aside;
        var right = Maths.Normalize(Vector3.Cross(Vector3.UnitY, sight));
        return right * (Vector3.Dot(right, aside) < 0 ? -aside.Length() : aside.Length());
    }

    /// <summary>
    /// Those who go the same way at the same time do so side by side, each where they are already; who are in one spot part in the order
    /// of their numbers.
    /// </summary>
    /// <returns>How far to the right of the way the player goes.</returns>
    public float KeepSide(Vector3 right)
    {
        var (ahead, side) = (Vector3.Cross(right, Vector3.UnitY), 0f);
        foreach (var other in GameManager.Instance.OtherPlayers.Values)
        {
            var way = other.Transform.Position - Walker.Transform.Position;
            if (other is not { IsCarried: false, playerData.speed: > 0 }
                || way.Length() > Company || Vector3.Dot(other.Transform.Forward, ahead) < SameWay)
                continue;
            var toTheRight = Vector3.Dot(way, right);
            var isRight = MathF.Abs(toTheRight) > InOneSpot ? toTheRight > 0 : Walker.playerData.uid < other.playerData.uid;
            side += isRight ? -HalfApart : HalfApart;
        }
        aside = right * side;
        return side;
    }
}
