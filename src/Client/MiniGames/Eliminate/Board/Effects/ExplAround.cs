/*
 * Moves two square rings of pieces outwards and back around an exploding piece, and turns on a
 * particle effect. OnStart launches the three routines together, and their delays make the outer
 * ring move later and more weakly. The rings need item and its square by then; otherwise they stay
 * still.
 */
using System.Collections;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Effects;

/// <summary>Makes an explosion push the surrounding pieces away for a moment. This is only a visual effect.</summary>
public sealed class ExplAround : Component
{
    public float duration = 0.4f;

    /// <summary>Effect that appears when the piece explodes.</summary>
    public SceneObject? particle;
    public float startParticle = 0.35f;

    internal Item? item { get; set; }

    protected override void OnStart()
    {
        particle?.IsActive = false;
        StartRoutine(Show());
        StartRoutine(PushRing(2, 0.51f, 0.5f));
        StartRoutine(PushRing(3, 0.63f, 0.3f));
    }

    private IEnumerator Show()
    {
        yield return Wait.Seconds(startParticle);
        particle?.IsActive = true;
    }

    private IEnumerator PushRing(int distanceInSquares, float delaySeconds, float force)
    {
        if (item?.square is not { field: { } board } center) yield break;
        // The larger distance counts: a square 2 columns and 1 row away is in ring 2. The list is
        // fixed before the wait, so pieces arriving later aren't pushed.
        var ring = board.squaresArray.Where(
            square => Math.Max(Math.Abs(square.col - center.col), Math.Abs(square.row - center.row)) == distanceInSquares)
            .Select(square => square.Item)
            .OfType<Item>()
            .ToList();
        yield return Wait.Seconds(delaySeconds);
        for (var age = 0f; age < duration; age += World.Time.Delta)
        {
            foreach (var piece in ring)
            {
                if (!piece.IsAlive()) continue;
                var direction = Vector2.Normalize(Square.DropZ(piece.Transform.Position - Transform.Position));
                // With a duration of 0.4 and a force of 0.5, the offset peaks at 0.5 after 0.2
                // seconds.
                piece.itemAnimTransform.Transform.LocalPosition = new Vector3(direction * force * MathF.Sin(age / duration * MathF.PI), 0);
            }
            yield return null;
        }
        // The last frame can leave a small offset, so the pieces are put back here.
        foreach (var piece in ring)
            if (piece.IsAlive()) piece.itemAnimTransform.Transform.LocalPosition = default;
    }
}
