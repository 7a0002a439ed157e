using Engine;

namespace Server;

/// <summary>The square in the woods and what lies around it.</summary>
internal static class Woods
{
    /// <summary>Where people stand about: rather before whoever comes in than behind their back.</summary>
    public static Vector3 Square { get; } = new(0, 0, 5);

    public static Vector3 RedCamp { get; } = new(-795, 0, 0);

    public static Vector3 BlueCamp { get; } = new(-795, 0, 80);

    /// <summary>The middle of the haunted ground.</summary>
    public static Vector3 Haunt => (RedCamp + BlueCamp) / 2;

    public static Vector3 Prison { get; } = Map.Find("Prison").Transform.Position;

    /// <summary>The apple trees, the first one first.</summary>
    public static IReadOnlyList<Vector3> Trees { get; } =
        FindAll(thing => thing.Components.OfType<Note>().Any(note => note.Kind == "InteractiveTree"));

    public static IReadOnlyList<Vector3> Baskets { get; } = FindAll(thing => thing.Tag == "Container");

    private static SceneMap Map => SceneMap.Of("MainScene");

    /// <summary>Some place no further than so much from another.</summary>
    public static Vector3 Around(Random random, Vector3 place, float radius)
    {
        var (sin, cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
        return place + new Vector3(sin, 0, cos) * (radius * MathF.Sqrt(random.NextSingle()));
    }

    /// <summary>Where somebody stands who has come from one place to use a thing at another.</summary>
    public static Vector3 Before(Vector3 thing, Vector3 from, float distance)
    {
        var way = from - thing;
        return way.Length() < 0.1f ? thing + new Vector3(0, 0, -distance) : thing + Vector3.Normalize(way) * distance;
    }

    private static List<Vector3> FindAll(Func<SceneObject, bool> isMeant) =>
        [.. Map.Things.Where(isMeant).Select(thing => thing.Transform.Position)];
}
