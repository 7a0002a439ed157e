/*
 * Moves the ball along a curve through three points: ThrowTo sets them and restarts the timer, and
 * OnFrame follows the curve until the time is over.
 */
namespace Client;

/// <summary>A tennis ball that flies in an arc to its landing point.</summary>
public sealed class TennisBall : AdvanceComponent
{
    private const float Height = 0.6f;

    private float duration;
    private float timer;
    private bool finished = true;
    private Vector3 startPos;
    private Vector3 middlePos;
    private Vector3 endPos;

    public void ThrowTo(Vector3 target, float duration)
    {
        startPos = Transform.Position;
        endPos = target;
        // This point pulls the curve upwards, but the ball doesn't reach it. From (0, 0, 0) to (4,
        // 0, 0) it is (1, 0.6, 0), and halfway through the time the ball is at (1.5, 0.3, 0).
        middlePos = startPos + Maths.Normalize(target - startPos) + new Vector3(0, Height, 0);
        (timer, this.duration, finished) = (0, duration, false);
    }

    protected override void OnFrame()
    {
        if (finished) return;
        timer += World.Time.Delta;
        var share = Math.Clamp(timer / duration, 0, 1);
        Transform.Position = Maths.Lerp(Maths.Lerp(startPos, middlePos, share), Maths.Lerp(middlePos, endPos, share), share);
        finished = share >= 1;
    }
}
