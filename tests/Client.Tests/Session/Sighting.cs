namespace Client.Tests.Session;

/// <summary>Compares, frame by frame, where somebody is with where a friend sees them.</summary>
internal sealed class Sighting
{
    private const int FrameRate = 60;

    /// <summary>So many frames may pass beside the time on the line: it may be uneven, and the server tells of all at once.</summary>
    private const int Uneven = 18;

    /// <summary>Nothing comes later than this many frames.</summary>
    private const int Stutter = 50;

    private readonly List<(Vector3 Place, Vector3 Seen)> frames = [];
    private readonly int delay;

    /// <param name="delay">So many seconds news take from the one to the other, at least.</param>
    public Sighting(TestPark park, Func<Vector3> place, Func<Vector3> seen, double delay)
    {
        this.delay = (int)(delay * FrameRate);
        park.Lived += () => frames.Add((place(), seen()));
    }

    /// <summary>
    /// They are seen where they were when the news set out, but for one moment in twenty, never leap, and never stand still while they go.
    /// </summary>
    /// <param name="pace">How fast they go, in units a second.</param>
    /// <param name="near">So far off they may be seen.</param>
    public void Check(float pace, float near)
    {
        var (ways, moments, halt) = (new List<float>(), Enumerable.Range(delay + Stutter, frames.Count - delay - Stutter), 0);
        foreach (var now in moments)
        {
            var seen = frames[now].Seen;
            ways.Add(Enumerable.Range(now - delay - Uneven, Uneven + 1).Min(then => Vector3.Distance(frames[then].Place, seen)));
            var step = Vector3.Distance(frames[now - 1].Seen, seen) * FrameRate;
            Assert.InRange(step, 0, pace * 2.2f);
            var isGoing = Enumerable.Range(now - delay - Stutter + 1, delay + Stutter).All(then => Step(then) > pace / 3);
            halt = isGoing && step < pace / 10 ? halt + 1 : 0;
            Assert.InRange(halt, 0, 5);
        }
        ways.Sort();
        Assert.InRange(ways[ways.Count * 19 / 20], 0, near);
    }

    private float Step(int frame) => Vector3.Distance(frames[frame - 1].Place, frames[frame].Place) * FrameRate;
}
