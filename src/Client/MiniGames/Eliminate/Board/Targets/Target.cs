/*
 * Creates a level target from its class name and passes board changes on to the level's counters.
 * The subclasses add no behaviour, so each TargetCounter decides for itself whether removed pieces
 * or hit squares concern it.
 */
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.TargetScripts;

/// <summary>The target that players must reach in a match-three level.</summary>
public abstract class Target
{
    /// <summary>
    /// The name must match exactly, including case; an unknown name gives null.
    /// </summary>
    public static Target? Create(string className) => className switch
    {
        nameof(CollectItems) => new CollectItems(),
        nameof(Ingredients) => new Ingredients(),
        nameof(JellyBlock) => new JellyBlock(),
        nameof(SolidBlock) => new SolidBlock(),
        nameof(Stars) => new Stars(),
        nameof(SugarSquare) => new SugarSquare(),
        _ => null,
    };

    /// <summary>
    /// Empty while no level is loaded, which turns both checks into no-ops.
    /// </summary>
    private static IEnumerable<TargetCounter> Counters => LevelManager.Instance?.levelData?.TargetCounters ?? [];

    public void CheckItems(IReadOnlyCollection<Item> removedItems)
    {
        foreach (var counter in Counters) counter.CheckTarget(removedItems);
    }

    public void CheckSquares(IReadOnlyCollection<Square> hitSquares)
    {
        foreach (var counter in Counters) counter.CheckTarget(hitSquares);
    }
}
