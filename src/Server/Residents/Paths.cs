using System.Numerics;

namespace Server;

/// <summary>
/// The park's paths, as residents know them: the square in the middle, the round way, and what leads from one to the other.
/// </summary>
internal static class Paths
{
    private const float SquareRadius = 7;
    private const float RoundRadius = 30.6f;
    private const int RoundParts = 24;
    private const float NearBy = 12;
    private const int SquareParts = 4;

    private static readonly (Vector3 Place, int[] Next)[] Crossings = Lay();

    /// <summary>A crossing to begin at.</summary>
    public static Vector3 PickStart(Random random) =>
        Crossings[random.Next(2) == 0 ? random.Next(SquareParts) : random.Next(Crossings.Length)].Place;

    /// <summary>Where to go on to: the nearest crossing for who has left the paths, else one of those that lead on, but not back.</summary>
    public static Vector3 PickNext(Random random, Vector3 from, Vector3 before)
    {
        var nearest = Crossings.MinBy(crossing => Vector3.DistanceSquared(crossing.Place, from));
        if (Vector3.Distance(nearest.Place, from) > 3) return nearest.Place;
        var onward = nearest.Next.Select(next => Crossings[next].Place).Where(place => Vector3.Distance(place, before) > 3).ToList();
        return onward.Count > 0 ? onward[random.Next(onward.Count)] : nearest.Place;
    }

    /// <summary>The next step to a place: straight on when it is near, else along the paths.</summary>
    public static Vector3 Towards(Vector3 from, Vector3 to)
    {
        if (Vector3.Distance(from, to) < NearBy) return to;
        var nearest = Crossings.MinBy(crossing => Vector3.DistanceSquared(crossing.Place, from));
        if (Vector3.Distance(nearest.Place, from) > 3) return nearest.Place;
        var next = nearest.Next.Select(next => Crossings[next].Place).MinBy(place => Vector3.DistanceSquared(place, to));
        return Vector3.Distance(next, to) < Vector3.Distance(from, to) ? next : to;
    }

    /// <summary>
    /// The square's four corners first, then the round way from the north on; each corner leads to the nearest point of it.
    /// </summary>
    private static (Vector3, int[])[] Lay()
    {
        var crossings = new (Vector3, int[])[SquareParts + RoundParts];
        for (var i = 0; i < SquareParts; i++)
            crossings[i] = (At(i, SquareParts, SquareRadius), [(i + 1) % SquareParts, (i + SquareParts - 1) % SquareParts, SquareParts + i * RoundParts / SquareParts]);
        for (var i = 0; i < RoundParts; i++)
        {
            List<int> next = [SquareParts + (i + 1) % RoundParts, SquareParts + (i + RoundParts - 1) % RoundParts];
            if (i % (RoundParts / SquareParts) == 0) next.Add(i / (RoundParts / SquareParts));
            crossings[SquareParts + i] = (At(i, RoundParts, RoundRadius), [.. next]);
        }
        return crossings;
    }

    private static Vector3 At(int part, int parts, float radius)
    {
        var (x, z) = MathF.SinCos(part * MathF.Tau / parts);
        return new Vector3(x * radius, 0, z * radius);
    }
}
