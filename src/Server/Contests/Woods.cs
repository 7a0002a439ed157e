using Engine;

namespace Server;

/// <summary>Positions in the woods, where the contests take place.</summary>
internal static class Woods
{
    /// <summary>The centre of the square, where residents gather between contests.</summary>
    public static Vector3 Square { get; } = new(0, 0, 5);

    public static Vector3 RedCamp { get; } = new(-795, 0, 0);

    public static Vector3 BlueCamp { get; } = new(-795, 0, 80);

    /// <summary>The centre of the area where the ghost contest is played.</summary>
    public static Vector3 HauntedGround => (RedCamp + BlueCamp) / 2;

    public static Vector3 Prison { get; } = Map.FindObject("Prison").Transform.Position;

    /// <summary>Positions of the apple trees, in the order of their ids, which start at 1.</summary>
    public static IReadOnlyList<Vector3> Trees { get; } =
        FindObjectPositions(thing => thing.Components.OfType<OmittedComponent>().Any(note => note.Kind == "InteractiveTree"));

    public static IReadOnlyList<Vector3> Baskets { get; } = FindObjectPositions(thing => thing.Tag == "Container");

    private static SceneMap Map => SceneMap.Load("MainScene");

    /// <summary>Returns a random position within the given distance of a place.</summary>
    public static Vector3 PickPositionNear(Random random, Vector3 place, float radius)
    {
        var (sin, cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
        return place + new Vector3(sin, 0, cos) * (radius * MathF.Sqrt(random.NextSingle()));
    }

    /// <summary>Returns the position where a resident stops, at the given distance from their target.</summary>
    public static Vector3 GetApproachPosition(Vector3 target, Vector3 start, float distance)
    {
        var way = start - target;
        return way.Length() < 0.1f ? target + new Vector3(0, 0, -distance) : target + Vector3.Normalize(way) * distance;
    }

    private static List<Vector3> FindObjectPositions(Func<SceneObject, bool> condition) =>
        [.. Map.Objects.Where(condition).Select(thing => thing.Transform.Position)];
}
