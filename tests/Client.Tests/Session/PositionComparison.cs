namespace Client.Tests.Session;

/// <summary>Compares a player's real position with the one that a friend sees, frame by frame.</summary>
internal sealed class PositionComparison
{
    private const int FrameRate = 60;

    /// <summary>The longest usual delay on the friend's screen, in frames, not counting the network delay.</summary>
    private const int MaxUsualLateness = 18;

    /// <summary>The longest delay after the connection has stalled, in frames, not counting the network delay.</summary>
    private const int MaxLateness = 50;

    private readonly List<(Vector3 Place, Vector3 Seen)> frames = [];
    private readonly int delay;
    private readonly int lag;

    /// <param name="delay">The shortest time that a position takes to reach the friend, in seconds.</param>
    /// <param name="prediction">How far ahead the friend's client predicts the player's movement, in seconds.</param>
    public PositionComparison(TestPark park, Func<Vector3> getPosition, Func<Vector3> getSeenPosition, double delay, double prediction = 0)
    {
        this.delay = (int)(delay * FrameRate);
        lag = (int)(Math.Max(delay - prediction, 0) * FrameRate) + MaxUsualLateness;
        park.FrameFinished += () => frames.Add((getPosition(), getSeenPosition()));
    }

    /// <summary>Checks that the friend sees the player move smoothly, and close to their real position.</summary>
    /// <param name="speed">The player's usual speed, in units per second.</param>
    /// <param name="tolerance">How far from the expected position the player may appear, in units.</param>
    public void AssertAccurate(float speed, float tolerance)
    {
        var (distances, frameNumbers, framesStopped) = (
            new List<float>(), Enumerable.Range(delay + MaxLateness + 1, frames.Count - delay - MaxLateness - 1), 0);
        foreach (var now in frameNumbers)
        {
            var seen = frames[now].Seen;
            distances.Add(Enumerable.Range(now - delay - MaxLateness, MaxLateness + 1).Min(told => GetPositionError(seen, told, now)));
            var step = Vector3.Distance(frames[now - 1].Seen, seen) * FrameRate;
            var steps = Enumerable.Range(now - delay - MaxLateness + 1, delay + MaxLateness).Select(GetSpeed).ToList();
            Assert.InRange(step, 0, MathF.Max(speed, steps.Max()) * 2.2f);
            var isGoing = steps.TrueForAll(one => one > speed / 3);
            framesStopped = isGoing && step < speed / 10 ? framesStopped + 1 : 0;
            Assert.InRange(framesStopped, 0, 5);
        }
        distances.Sort();
        Assert.InRange(distances[distances.Count * 19 / 20], 0, tolerance);
    }

    /// <summary>Returns how far the seen position is from the player's path in an earlier frame.</summary>
    private float GetPositionError(Vector3 seenPosition, int sentFrame, int currentFrame)
    {
        var place = frames[sentFrame].Place;
        var way = place - frames[sentFrame - 1].Place;
        var gone = way == default ? 0 : Vector3.Dot(seenPosition - place, way) / way.LengthSquared();
        return Vector3.Distance(
            place + way * Math.Clamp(gone, Math.Max(currentFrame - lag - sentFrame, 0), currentFrame - sentFrame), seenPosition);
    }

    private float GetSpeed(int frameNumber) => Vector3.Distance(frames[frameNumber - 1].Place, frames[frameNumber].Place) * FrameRate;
}
