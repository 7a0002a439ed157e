using System.Numerics;

namespace Engine;

/// <summary>
/// How fast a pointer goes, by its way of the last moment: a screen may show more frames than a mouse tells places, and in a frame
/// without news the hand hasn't stopped.
/// </summary>
internal sealed class Pace
{
    private const double Moment = 0.05;

    private readonly Queue<(Vector2 Place, double Time)> way = [];
    private (Vector2 Place, double Time) from;

    /// <summary>In units a second.</summary>
    public Vector2 Speed { get; private set; }

    public void Begin(Vector2 place, double now)
    {
        way.Clear();
        from = (place, now);
        Speed = default;
    }

    public void Follow(Vector2 place, double now)
    {
        while (way.TryPeek(out var next) && now - next.Time >= Moment) from = way.Dequeue();
        way.Enqueue((place, now));
        if (now > from.Time) Speed = (place - from.Place) / (float)(now - from.Time);
    }
}
