namespace Client.Tests.Session;

/// <summary>Compares, frame by frame, where somebody is with where a friend sees them.</summary>
internal sealed class PositionComparison
{
    private const int FrameRate = 60;

    /// <summary>So many frames may pass beside the time on the line: it may be uneven, and the server tells of all at once.</summary>
    private const int Uneven = 18;

    /// <summary>Nothing comes later than this many frames.</summary>
    private const int Stutter = 50;

    private readonly List<(Vector3 Place, Vector3 Seen)> frames = [];
    private readonly int delay;
    private readonly int lag;

    /// <param name="delay">So many seconds news take from the one to the other, at least.</param>
    /// <param name="ahead">By so many seconds what they tell is moved on.</param>
    public PositionComparison(TestPark park, Func<Vector3> place, Func<Vector3> seen, double delay, double ahead = 0)
    {
        this.delay = (int)(delay * FrameRate);
        lag = (int)(Math.Max(delay - ahead, 0) * FrameRate) + Uneven;
        park.Lived += () => frames.Add((place(), seen()));
    }

    /// <summary>
    /// They are seen where they were, or where they had got to had they gone on as the news said, but for one moment in twenty. They never
    /// leap, and never stand still while they go.
    /// </summary>
    /// <param name="pace">How fast they go by themselves, in units a second; now and then something hurries them.</param>
    /// <param name="near">So far off they may be seen.</param>
    public void Check(float pace, float near)
    {
        var (ways, moments, halt) = (new List<float>(), Enumerable.Range(delay + Stutter + 1, frames.Count - delay - Stutter - 1), 0);
        foreach (var now in moments)
        {
            var seen = frames[now].Seen;
            ways.Add(Enumerable.Range(now - delay - Stutter, Stutter + 1).Min(told => FarOff(seen, told, now)));
            var step = Vector3.Distance(frames[now - 1].Seen, seen) * FrameRate;
            var steps = Enumerable.Range(now - delay - Stutter + 1, delay + Stutter).Select(Step).ToList();
            Assert.InRange(step, 0, MathF.Max(pace, steps.Max()) * 2.2f);
            var isGoing = steps.TrueForAll(one => one > pace / 3);
            halt = isGoing && step < pace / 10 ? halt + 1 : 0;
            Assert.InRange(halt, 0, 5);
        }
        ways.Sort();
        Assert.InRange(ways[ways.Count * 19 / 20], 0, near);
    }

    /// <summary>From where they would be seen now, had they gone on from one moment as they did then.</summary>
    private float FarOff(Vector3 seen, int told, int now)
    {
        var place = frames[told].Place;
        var way = place - frames[told - 1].Place;
        var gone = way == default ? 0 : Vector3.Dot(seen - place, way) / way.LengthSquared();
        return Vector3.Distance(place + way * Math.Clamp(gone, Math.Max(now - lag - told, 0), now - told), seen);
    }

    private float Step(int frame) => Vector3.Distance(frames[frame - 1].Place, frames[frame].Place) * FrameRate;
}
