using System.Numerics;

namespace Tables;

/// <summary>The way of a circle of stars over the ground: its tracks one after the other, and then again from the first.</summary>
public sealed class StarLightPath
{
    /// <summary>How far a circle comes in a second.</summary>
    public const float Speed = 3.2f;

    /// <summary>Who stands no further from its middle is inside.</summary>
    public const float Radius = 4.2f;

    private readonly List<(Vector3 From, Vector3 To, float Seconds)> legs = [];
    private readonly float round;

    /// <param name="tracks">Those that are missing or lead nowhere are left out.</param>
    public StarLightPath(IEnumerable<TableStarLightTrack?> tracks)
    {
        foreach (var track in tracks)
        {
            var points = ReadPoints(track);
            for (var i = 1; i < points.Count; i++)
                if (Vector3.Distance(points[i - 1], points[i]) / Speed is > 0 and var seconds)
                    legs.Add((points[i - 1], points[i], seconds));
        }
        round = legs.Sum(leg => leg.Seconds);
    }

    public bool LeadsNowhere => legs.Count == 0;

    public static List<Vector3> ReadPoints(TableStarLightTrack? track)
    {
        var numbers = track?.TrackPoint ?? [];
        return [.. Enumerable.Range(0, numbers.Length / 2).Select(i => new Vector3(numbers[2 * i], 0, numbers[2 * i + 1]))];
    }

    /// <summary>Where the circle is so many seconds after it set out.</summary>
    public Vector3 At(double seconds)
    {
        if (LeadsNowhere) return default;
        var left = (float)(Math.Max(seconds, 0) % round);
        foreach (var leg in legs)
        {
            if (left <= leg.Seconds) return Vector3.Lerp(leg.From, leg.To, left / leg.Seconds);
            left -= leg.Seconds;
        }
        return legs[^1].To;
    }
}
