using System.Numerics;

namespace Server;

/// <summary>The square in the woods and what lies around it, as those who live there know it.</summary>
public static class Woods
{
    /// <summary>The apple trees, the first one first.</summary>
    public static IReadOnlyList<Vector3> Trees { get; } =
    [
        new(9.62f, 0, 18.1f), new(17.62f, 0, 14.78f), new(18.1f, 0, 9.62f), new(20.31f, 0, -10.8f), new(15.7f, 0, -13.18f),
        new(14.16f, 0, -18.12f), new(8.99f, 0, -18.43f), new(-10.08f, 0, -20.67f), new(-12.62f, 0, -16.15f), new(-17.62f, 0, -14.78f),
        new(-18.1f, 0, -9.62f), new(-20.31f, 0, 10.8f), new(-15.7f, 0, 13.18f), new(-10.8f, 0, 20.31f),
    ];

    public static IReadOnlyList<Vector3> Baskets { get; } =
        [new(7.42f, 0, 7.42f), new(7.42f, 0, -7.42f), new(-7.42f, 0, -7.42f), new(-7.42f, 0, 7.42f)];

    /// <summary>Where people stand about: rather before whoever comes in than behind their back.</summary>
    public static Vector3 Square { get; } = new(0, 0, 5);

    public static Vector3 Prison { get; } = new(45.9f, 2.8f, -186.1f);

    public static Vector3 RedCamp { get; } = new(-795, 0, 0);

    public static Vector3 BlueCamp { get; } = new(-795, 0, 80);

    /// <summary>The middle of the haunted ground.</summary>
    public static Vector3 Haunt => (RedCamp + BlueCamp) / 2;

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
}
