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

    public void SetLight(Vector3 position1, Vector3 position2) =>
        StartRoutine(Strike(position1 with { Z = Depth }, position2 with { Z = Depth }));

    private IEnumerator Strike(Vector3 from, Vector3 to)
    {
        line.IsLocal = false;
        var side = Maths.Normalize(new Vector3(from.Y - to.Y, to.X - from.X, 0));
        var width = line.StartWidth;
        for (var age = 0f; age < Length; age += World.Time.Delta)
        {
            line.Points.Clear();
            for (var i = 0; i <= Corners; i++)
            {
                var share = i / (float)Corners;
                var stray = i is 0 or Corners ? 0 : (World.Random.NextSingle() * 2 - 1) * amplitude;
                line.Points.Add(Vector3.Lerp(from, to, share) + side * stray);
            }
            line.StartWidth = line.EndWidth = width * (1 - age / Length);
            yield return null;
        }
        Object.Destroy();
    }
}
