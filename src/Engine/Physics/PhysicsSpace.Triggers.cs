/*
 * Compares the trigger overlaps of each step with those of the step before, and tells listeners
 * which pairs began or ended. Step calls UpdateTriggerOverlaps after applying movements, so the
 * search tree holds current positions. Each mover queries the tree, and a pair found overlapping
 * is marked with the current stamp; a pair left with an older stamp has ended. Exits are reported
 * before entries, each to both colliders of the pair.
 */
using Jitter2.Collision;
using Jitter2.Collision.Shapes;

namespace Engine;

/// <summary>Checks after each physics step which colliders overlap triggers.</summary>
public sealed partial class PhysicsSpace
{
    private readonly List<Collider> movers = [];
    /// <summary>
    /// Maps each overlapping pair to the stamp of the last step that found it. A pair that still
    /// has 7 when the stamp is 8 has ended.
    /// </summary>
    private readonly Dictionary<(Collider, Collider), int> overlaps = [];
    private readonly List<(Collider, Collider)> entered = [];
    private readonly List<(Collider, Collider)> left = [];
    private readonly List<IDynamicTreeProxy> near = [];
    private int triggers;
    private int stamp;
    private int lastNumber;

    internal void Add(Collider collider)
    {
        // Zero means no number yet. A collider keeps its number when it is added again, so its
        // pairs keep the same order.
        if (collider.Number == 0) collider.Number = ++lastNumber;
        if (collider.CanMove) movers.Add(collider);
        if (collider.IsTrigger) triggers++;
    }

    internal void Remove(Collider collider)
    {
        movers.Remove(collider);
        if (collider.IsTrigger) triggers--;
        // Forget the collider's overlaps, so that they are reported again if the collider is enabled again.
        foreach (var pair in overlaps.Keys)
            if (pair.Item1 == collider || pair.Item2 == collider) overlaps.Remove(pair);
    }

    private void UpdateTriggerOverlaps()
    {
        if (triggers == 0 && overlaps.Count == 0) return;
        stamp++;
        foreach (var mover in movers)
            foreach (var shape in mover.Shapes)
                FindOverlapsOf(mover, shape);

        // Collect the pairs first, so that listeners don't run while the dictionary is being
        // enumerated.
        foreach (var (pair, seen) in overlaps)
            if (seen != stamp) left.Add(pair);
        foreach (var pair in left)
        {
            overlaps.Remove(pair);
            // Don't report colliders that were disabled or destroyed.
            if (pair.Item1.Shapes.Count > 0 && pair.Item2.Shapes.Count > 0) NotifyTriggerListeners(pair, isEntering: false);
        }
        left.Clear();
        // A listener may disable or destroy other colliders, so check each pair again before it is reported.
        for (var i = 0; i < entered.Count; i++)
            if (entered[i].Item1.Shapes.Count > 0 && entered[i].Item2.Shapes.Count > 0)
                NotifyTriggerListeners(entered[i], isEntering: true);
        entered.Clear();
    }

    private void FindOverlapsOf(Collider mover, RigidBodyShape shape)
    {
        near.Clear();
        space.DynamicTree.Query(near, shape.WorldBoundingBox);
        foreach (var proxy in near)
        {
            if (proxy is not IColliderShape { Owner: var other } || other == mover) continue;
            if (!mover.IsTrigger && !other.IsTrigger) continue;
            // Two colliders without a body both have null here, which must not count as sharing a
            // body.
            if (mover.Body is not null && mover.Body == other.Body) continue;
            if (!Meet(mover.Object.Layer, other.Object.Layer)) continue;
            // Sort the two colliders by number. Otherwise, two moving colliders would be stored as two pairs.
            var pair = mover.Number < other.Number ? (mover, other) : (other, mover);
            // Another shape or the other mover has already found this pair in this step, so skip
            // the exact test.
            if (overlaps.TryGetValue(pair, out var seen) && seen == stamp) continue;
            if (!AreOverlapping(shape, (RigidBodyShape)proxy)) continue;
            // Check this before the stamp is written, because writing it adds the key, and then no
            // pair would count as new.
            if (!overlaps.ContainsKey(pair)) entered.Add(pair);
            overlaps[pair] = stamp;
        }
    }

    private static bool AreOverlapping(RigidBodyShape a, RigidBodyShape b) =>
        NarrowPhase.Overlap(a, b, a.RigidBody!.Orientation, b.RigidBody!.Orientation, a.RigidBody.Position, b.RigidBody.Position);

    private void NotifyTriggerListeners((Collider, Collider) pair, bool isEntering)
    {
        NotifyTriggerListeners(pair.Item1, pair.Item2, isEntering);
        NotifyTriggerListeners(pair.Item2, pair.Item1, isEntering);
    }

    private void NotifyTriggerListeners(Collider receiver, Collider other, bool isEntering)
    {
        NotifyTriggerListeners(receiver.Object, other, isEntering);
        // The body's object is told too, unless it is the collider's own object, which would then
        // be told twice.
        if (receiver.Body is { } body && body.Object != receiver.Object) NotifyTriggerListeners(body.Object, other, isEntering);
    }

    private void NotifyTriggerListeners(SceneObject receiver, Collider other, bool isEntering)
    {
        for (var i = 0; i < receiver.Components.Count; i++)
        {
            if (receiver.Components[i] is not (ITriggerListener listener and Component { IsRunning: true })) continue;
            try
            {
                if (isEntering) listener.OnTriggerEnter(other);
                else listener.OnTriggerExit(other);
            }
            catch (Exception failure)
            {
                // Log the failure and go on, so that the remaining listeners are still notified.
                world.Log.Exception(failure, listener);
            }
        }
    }
}
