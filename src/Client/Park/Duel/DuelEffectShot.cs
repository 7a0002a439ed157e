/*
 * Moves an object in a straight line over a given time, shows an explosion at the end and destroys
 * the object. Subclasses name the explosion and call Begin, which sets the path and restarts the
 * timer; until then, OnFrame does nothing. A duration of 0 ends the flight in the first frame.
 */
namespace Client;

/// <summary>The base class of effects that fly straight to a point, explode there and disappear.</summary>
public abstract class DuelEffectShot : Component
{
    private Vector3 startPos;
    private Vector3 endPos;
    private float duration;
    private float timer;
    private bool isRunning;

    protected abstract string Explosion { get; }

    protected void Begin(Vector3 startPos, Vector3 endPos, float duration) =>
        (this.startPos, this.endPos, this.duration, timer, isRunning) = (startPos, endPos, duration, 0, true);

    protected override void OnFrame()
    {
        if (!isRunning) return;
        timer += World.Time.Delta;
        Transform.Position = Vector3.Lerp(startPos, endPos, duration > 0 ? Math.Clamp(timer / duration, 0, 1) : 1);
        if (timer < duration) return;
        isRunning = false;
        // The explosion is an object of its own, so it outlasts the shot.
        DuelEffectCommonBullet.ShowExplosion(Explosion, Transform.Position);
        Object.Destroy();
    }
}
