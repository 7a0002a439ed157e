using System.Numerics;

namespace Engine;

/// <summary>Measures the speed of a pointer over the last 50 milliseconds, because some frames have no new mouse position.</summary>
internal sealed class PointerSpeedTracker
{
    private const double MeasuringTime = 0.05;

    private readonly Queue<(Vector2 Place, double Time)> way = [];
    private (Vector2 Place, double Time) from;

    /// <summary>The pointer's speed in surface units per second.</summary>
    public Vector2 Speed { get; private set; }

    public void Begin(Vector2 position, double now)
    {
        way.Clear();
        from = (position, now);
        Speed = default;
    }

    public void AddPosition(Vector2 position, double now)
    {
        while (way.TryPeek(out var next) && now - next.Time >= MeasuringTime) from = way.Dequeue();
        way.Enqueue((position, now));
        if (now > from.Time) Speed = (position - from.Place) / (float)(now - from.Time);
    }
}
