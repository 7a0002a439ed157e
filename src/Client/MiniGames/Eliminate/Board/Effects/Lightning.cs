/*
 * Redraws a line with new random corners in each frame while it thins out over Length seconds,
 * then destroys its own object.
 */
using System.Collections;

namespace Mellowfig.Scripts.Effects;

/// <summary>A jagged flash of lightning from one piece to another.</summary>
public sealed class Lightning : Component
{
    private const float Length = 0.5f;
    private const float Depth = -1.5f;
    private const int Corners = 9;

    public LineInWorld line;

    /// <summary>How far the lightning strays from the straight line, in world units.</summary>
    public float amplitude = 0.25f;

    public void SetLight(Vector3 start, Vector3 end) =>
        StartRoutine(Strike(start with { Z = Depth }, end with { Z = Depth }));

    private IEnumerator Strike(Vector3 start, Vector3 end)
    {
        line.IsLocal = false;
        // Turns the direction by 90 degrees, so that corners stray sideways only: a line along (2,
        // 0) gives (0, 1).
        var side = Maths.Normalize(new Vector3(start.Y - end.Y, end.X - start.X, 0));
        // Kept from before the loop, which overwrites StartWidth. After 0.25 seconds the line has
        // half this width.
        var width = line.StartWidth;
        for (var age = 0f; age < Length; age += World.Time.Delta)
        {
            line.Points.Clear();
            for (var i = 0; i <= Corners; i++)
            {
                var share = i / (float)Corners;
                // The first and last of the ten points don't stray, so the flash still meets start
                // and end.
                var stray = i is 0 or Corners ? 0 : (World.Random.NextSingle() * 2 - 1) * amplitude;
                line.Points.Add(Vector3.Lerp(start, end, share) + side * stray);
            }
            line.StartWidth = line.EndWidth = width * (1 - age / Length);
            yield return null;
        }
        Object.Destroy();
    }
}
