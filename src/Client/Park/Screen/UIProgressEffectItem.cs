/*
 * Moves an item along a quadratic Bézier curve. MoveToTarget chooses the curve and resets the
 * timers, then OnFrame waits for the delay, shows the item and moves it until the duration is
 * over. After that, the object is destroyed following a short rest, so an item is meant for one
 * flight.
 */
namespace Client;

/// <summary>A small star that flies along a random curve, and then disappears.</summary>
public sealed class UIProgressEffectItem : Component
{
    private const int RestTime = 1000;

    public SceneObject ItemGo;

    private Vector2 startPos;
    private Vector2 middlePos;
    private Vector2 endPos;
    private float duration;
    private float delay;
    private float timer;
    /// <summary>
    /// Starts as true, so that OnFrame does nothing until MoveToTarget has been called.
    /// </summary>
    private bool finished = true;

    public void MoveToTarget(Vector2 start, Vector2 end, float duration, float delay)
    {
        var random = World.Random;
        var way = end - start;
        // Normalizing a zero vector would give NaN, so equal start and end points get no
        // direction.
        var ahead = way == default ? default : Vector2.Normalize(way);
        var side = random.NextDouble() > 0.5 ? new Vector2(ahead.Y, -ahead.X) : new Vector2(-ahead.Y, ahead.X);
        ItemGo.IsActive = false;
        (startPos, endPos) = (start, end);
        // The bend lies 30 to 60 percent of the way along, and up to 299 units to one side.
        middlePos = start + way * (0.3f + 0.3f * random.NextSingle()) + side * random.Next(300);
        (this.duration, this.delay, timer, finished) = (duration, delay, 0, false);
        Get<UIRect>()!.Offset = start;
    }

    public static Vector2 GetCurvePos(Vector2 start, Vector2 middle, Vector2 end, float progress)
    {
        progress = Math.Clamp(progress, 0, 1);
        // At a progress of 0.5, the result is a quarter of start, half of middle and a quarter of
        // end. The curve is pulled towards middle but doesn't normally pass through it.
        return Vector2.Lerp(Vector2.Lerp(start, middle, progress), Vector2.Lerp(middle, end, progress), progress);
    }

    protected override void OnFrame()
    {
        if (finished) return;
        if (delay > 0)
        {
            delay -= World.Time.Delta;
            return;
        }
        ItemGo.IsActive = true;
        timer += World.Time.Delta;
        Get<UIRect>()!.Offset = GetCurvePos(startPos, middlePos, endPos, timer / duration);
        if (timer < duration) return;
        finished = true;
        Object.DestroyAfter(RestTime);
    }
}
