/*
 * Walks the UI tree depth first, turning the point into each child's coordinates on the way down.
 * Children are tried from last to first and before their parent, so the first hit is the topmost.
 * An AlphaGroup that takes no pointer, or a Mask that the point misses, rules out the whole
 * subtree.
 */
using System.Numerics;

namespace Engine;

/// <summary>Finds the topmost UI object under the pointer, even if objects are rotated or scaled.</summary>
internal static class PointerSearch
{
    /// <param name="point">The position of the pointer, in the object's own coordinates.</param>
    public static SceneObject? FindTopmost(SceneObject root, Vector2 point)
    {
        UIRect? rect = null;
        var takes = false;
        foreach (var component in root.ComponentList)
        {
            // A Mask clips only if the rectangle comes before it in the list.
            if (component is UIRect own) rect = own;
            else if (!component.IsRunning) continue;
            else if (component is AlphaGroup { TakesPointer: false }) return null;
            else if (component is Mask && rect is not null && !IsInside(rect, point)) return null;
            else if (component is UIVisual { TakesPointer: true }) takes = true;
        }
        for (var i = root.ChildList.Count - 1; i >= 0; i--)
        {
            var child = root.ChildList[i];
            if (!child.IsActive || child.IsDying) continue;
            var transform = child.Transform;
            var scale = transform.LocalScale;
            // A scale of zero can't be undone by the division below.
            if (scale.X == 0 || scale.Y == 0) continue;
            // Undoes position, rotation and scale in that order: with position 10 and scale 2, 30
            // becomes 10.
            var inner = point - new Vector2(transform.LocalPosition.X, transform.LocalPosition.Y);
            var turn = transform.LocalRotation;
            if (turn != Quaternion.Identity) inner = Vector2.Transform(inner, Quaternion.Inverse(turn));
            if (FindTopmost(child, inner / new Vector2(scale.X, scale.Y)) is { } found) return found;
        }
        return takes && rect is not null && IsInside(rect, point) ? root : null;
    }

    private static bool IsInside(UIRect rect, Vector2 point)
    {
        var inside = point - rect.Corner;
        return inside.X >= 0 && inside.Y >= 0 && inside.X <= rect.Width && inside.Y <= rect.Height;
    }
}
