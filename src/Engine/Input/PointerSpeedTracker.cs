using System.Numerics;

namespace Engine;

/// <summary>
/// Measures the speed of a pointer over the last 50 milliseconds. A mouse reports fewer positions than there are frames, so the last frame
/// alone could show a standstill.
/// </summary>
internal sealed class PointerSpeedTracker
{
    private const double MeasuringTime = 0.05;

    private readonly Queue<(Vector2 Place, double Time)> way = [];
    private (Vector2 Place, double Time) from;

    /// <summary>The pointer's speed in surface units per second.</summary>
    public Vector2 Speed { get; private set; }

    public void Begin(Vector2 place, double now)
    {
        way.Clear();
        from = (place, now);
        Speed = default;
    }

    public void AddPosition(Vector2 place, double now)
    {
        while (way.TryPeek(out var next) && now - next.Time >= MeasuringTime) from = way.Dequeue();
        way.Enqueue((place, now));
        if (now > from.Time) Speed = (place - from.Place) / (float)(now - from.Time);
    }
}
