using DefProto;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>Where things are in a puzzle hall, as far as the server has to know: x and z of the left side's places.</summary>
/// <param name="Mirror">Carries a place over to the right side.</param>
internal sealed record HallPlan(
    Vector2 Entrance, float Yaw, Vector2 PileEdge, Vector2 PileWay, Vector2 Throw, Func<Vector2, Vector2> Mirror)
{
    private static readonly HallPlan First = new(
        new(-8, 0), 90, new(-14.2f, 0), new(0, 3), new(-3.5f, 0), place => place with { X = -place.X });
    private static readonly HallPlan Second = new(
        new(-24, -4), 180, new(-19.8f, -7), new(0, 2), new(-20.4f, -10.5f), place => place with { Y = -25 - place.Y });

    public static HallPlan Of(string type) => type == "eliminate" ? First : Second;

    public PlayerTransform Start(bool isLeft)
    {
        var place = At(Entrance, isLeft);
        return new PlayerTransform { Position = new Vector3(place.X, 0, place.Z), Rotation = isLeft ? Yaw : Yaw + 180 };
    }

    /// <summary>Somewhere at the edge of a side's pile.</summary>
    public Vector3 AtPile(bool isLeft, Random random) => At(PileEdge + PileWay * (random.NextSingle() * 2 - 1), isLeft);

    /// <summary>From where a side throws.</summary>
    public Vector3 AtMiddle(bool isLeft, Random random) => At(Throw + PileWay * (random.NextSingle() - 0.5f) * 0.5f, isLeft);

    private Vector3 At(Vector2 place, bool isLeft)
    {
        var there = isLeft ? place : Mirror(place);
        return new Vector3(there.X, 0, there.Y);
    }
}
