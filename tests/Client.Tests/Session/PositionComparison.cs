namespace Client.Tests.Session;

/// <summary>Compares a player's real position with the one that a friend sees, frame by frame.</summary>
internal sealed class PositionComparison
{
    private const int FrameRate = 60;

    /// <summary>
    /// The number of frames by which a position may be late in addition to the network delay. Connections are unsteady, and the server
    /// sends positions in groups.
    /// </summary>
    private const int Uneven = 18;

    /// <summary>The largest number of frames by which a position can be late when the connection stalls.</summary>
    private const int Stutter = 50;

    private readonly List<(Vector3 Place, Vector3 Seen)> frames = [];
    private readonly int delay;
    private readonly int lag;

    /// <param name="delay">The shortest time that a position takes to reach the friend, in seconds.</param>
    /// <param name="ahead">By how many seconds the friend's client predicts the player's movement.</param>
    public PositionComparison(TestPark park, Func<Vector3> place, Func<Vector3> seen, double delay, double ahead = 0)
    {
        this.delay = (int)(delay * FrameRate);
        lag = (int)(Math.Max(delay - ahead, 0) * FrameRate) + Uneven;
        park.Lived += () => frames.Add((place(), seen()));
    }

    /// <summary>
    /// Checks that the friend sees the player close to where they really are, without jumps or stops. One frame in twenty may be less
    /// accurate.
    /// </summary>
    /// <param name="pace">The player's own speed, in units per second. Sometimes, something pushes them to a higher speed.</param>
    /// <param name="near">The largest distance from the expected position, in units.</param>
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

    /// <summary>
    /// Returns how far the seen position is from where the player would be now if they had kept moving as in an earlier frame.
    /// </summary>
    private float FarOff(Vector3 seen, int told, int now)
    {
        var place = frames[told].Place;
        var way = place - frames[told - 1].Place;
        var gone = way == default ? 0 : Vector3.Dot(seen - place, way) / way.LengthSquared();
        return Vector3.Distance(place + way * Math.Clamp(gone, Math.Max(now - lag - told, 0), now - told), seen);
    }

    private float Step(int frame) => Vector3.Distance(frames[frame - 1].Place, frames[frame].Place) * FrameRate;
}
