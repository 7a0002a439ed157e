using Engine;

namespace Server;

/// <summary>Positions in the woods, where the contests take place.</summary>
internal static class Woods
{
    /// <summary>The middle of the area where residents wait, in front of arriving players.</summary>
    public static Vector3 Square { get; } = new(0, 0, 5);

    public static Vector3 RedCamp { get; } = new(-795, 0, 0);

    public static Vector3 BlueCamp { get; } = new(-795, 0, 80);

    /// <summary>The middle of the area where the ghost contest is played.</summary>
    public static Vector3 HauntedGround => (RedCamp + BlueCamp) / 2;

    public static Vector3 Prison { get; } = Map.FindObject("Prison").Transform.Position;

    /// <summary>Positions of the apple trees. The tree with id 1 is the first one.</summary>
    public static IReadOnlyList<Vector3> Trees { get; } =
        FindObjectPositions(thing => thing.Components.OfType<OmittedComponent>().Any(note => note.Kind == "InteractiveTree"));

    public static IReadOnlyList<Vector3> Baskets { get; } = FindObjectPositions(thing => thing.Tag == "Container");

    private static SceneMap Map => SceneMap.Load("MainScene");

    /// <summary>Returns a random position within a radius around a place.</summary>
    public static Vector3 PickPositionNear(Random random, Vector3 place, float radius)
    {
        var (sin, cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
        return place + new Vector3(sin, 0, cos) * (radius * MathF.Sqrt(random.NextSingle()));
    }

    /// <summary>Returns a position at a given distance from the target, on the side from which a resident comes.</summary>
    public static Vector3 GetApproachPosition(Vector3 target, Vector3 start, float distance)
    {
        var way = start - target;
        return way.Length() < 0.1f ? target + new Vector3(0, 0, -distance) : target + Vector3.Normalize(way) * distance;
    }

    private static List<Vector3> FindObjectPositions(Func<SceneObject, bool> condition) =>
        [.. Map.Objects.Where(condition).Select(thing => thing.Transform.Position)];
}
