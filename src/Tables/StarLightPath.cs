using System.Numerics;

namespace Tables;

/// <summary>
/// The path of a moving circle of stars, in which players earn points during a contest. At the end, the circle goes back to the beginning.
/// </summary>
public sealed class StarLightPath
{
    /// <summary>The circle's speed in units per second.</summary>
    public const float Speed = 3.2f;

    /// <summary>The circle's radius in units. Players within this distance of its centre are inside the circle.</summary>
    public const float Radius = 4.2f;

    private readonly List<(Vector3 From, Vector3 To, float Seconds)> sections = [];
    private readonly float totalSeconds;

    /// <param name="tracks">The parts of the path, in order. Missing and empty ones are ignored.</param>
    public StarLightPath(IEnumerable<TableStarLightTrack?> tracks)
    {
        foreach (var track in tracks)
        {
            var points = ReadPoints(track);
            for (var i = 1; i < points.Count; i++)
                if (Vector3.Distance(points[i - 1], points[i]) / Speed is > 0 and var seconds)
                    sections.Add((points[i - 1], points[i], seconds));
        }
        totalSeconds = sections.Sum(leg => leg.Seconds);
    }

    public bool IsEmpty => sections.Count == 0;

    public static List<Vector3> ReadPoints(TableStarLightTrack? track)
    {
        var numbers = track?.TrackPoint ?? [];
        return [.. Enumerable.Range(0, numbers.Length / 2).Select(i => new Vector3(numbers[2 * i], 0, numbers[2 * i + 1]))];
    }

    /// <summary>Returns the circle's position on the ground.</summary>
    /// <param name="elapsedSeconds">Seconds since the circle began to move.</param>
    public Vector3 GetPosition(double elapsedSeconds)
    {
        if (IsEmpty) return default;
        var remaining = (float)(Math.Max(elapsedSeconds, 0) % totalSeconds);
        foreach (var leg in sections)
        {
            if (remaining <= leg.Seconds) return Vector3.Lerp(leg.From, leg.To, remaining / leg.Seconds);
            remaining -= leg.Seconds;
        }
        return sections[^1].To;
    }
}
