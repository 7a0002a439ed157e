/*
 * Each enabled block listens for the end of a turn and may then replace the piece on a
 * neighbouring square with another such block; the blocks coordinate through the level manager,
 * where thrivingBlockDestroyed stops spreading while it is set.
 */
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Blocks;

/// <summary>A block that spreads to a neighbouring square after each move in which no block of this kind was destroyed.</summary>
public sealed class ThrivingBlock : Square
{
    private const float Rest = 1;

    protected override void OnEnable() =>
        EventDispatcher.Instance.AddListener(EventType.SubGameEliminateLevelManagerLevelTurnEnd, OnTurnEnd);

    protected override void OnDisable()
    {
        EventDispatcher.RemoveListenersOf(this);
        // Disabling a block for any reason counts as destruction here.
        Core.LevelManager.Instance?.thrivingBlockDestroyed = true;
    }

    private void OnTurnEnd()
    {
        var manager = Manager;
        if (manager.thrivingBlockDestroyed || World.Time.Now < manager.ThrivingPausedUntil || field != manager.field) return;
        var targetSquare = mainSquare.GetAllNeghborsCross().Find(
            square => square.CanGoInto() && square.type == SquareTypes.EmptySquare && square.Item is { currentType: ItemsTypes.NONE });
        if (targetSquare is not null)
        {
            targetSquare.Item!.RemoveFromBoard();
            targetSquare.CreateObstacle(SquareTypes.ThrivingBlock, 1);
            // The other blocks receive the same event, so without this pause several could spread
            // at the end of one turn.
            manager.ThrivingPausedUntil = World.Time.Now + Rest;
        }
        manager.CheckPossibleCombines();
    }
}
