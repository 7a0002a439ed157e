using System.Collections;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;

namespace Mellowfig.Scripts.Items;

/// <summary>
/// Removes matching pieces group by group, and reports each group to the server. When the board is at rest, it ends the move.
/// </summary>
public sealed partial class DestroyingPipeline : SingletonOnce<DestroyingPipeline>
{
    private const float Stillness = 1;
    private const int PackageReach = 2;

    private readonly List<DestroyBunch> pipeline = [];

    /// <summary>Time of the last change on the board during the current move, or 0 between moves.</summary>
    internal double _DestoryTime { get; set; }

    /// <summary>Queues a group of pieces for removal, together with all pieces that its special effects hit.</summary>
    public void DestroyItems(List<Item> items, Delays delays = default, Action? callback = null)
    {
        items = [.. items.Where(item => item.IsAlive() && !pipeline.Exists(bunch => bunch.items.Contains(item))).Distinct()];
        if (items.Count == 0)
        {
            callback?.Invoke();
            return;
        }
        foreach (var special in items.FindAll(item => item.nextType != ItemsTypes.NONE))
            foreach (var square in special.field!.squaresArray)
                if (square.Item is { } item && IsInReach(special, square) && !items.Contains(item)) items.Add(item);
        items = [.. items.OrderBy(item => item.square?.row).ThenBy(item => item.square?.col)];
        // A multicolour piece destroys all pieces of one neighbour's colour. Choose the colour now, before neighbours start to disappear.
        foreach (var item in items.OfType<ItemMulticolor>()) item.ChooseTargetColor();
        pipeline.Add(new DestroyBunch(items, delays, callback));
    }

    /// <summary>Removes a piece from the waiting groups, because it has already left the board.</summary>
    public void CheckDestroyItem(Item item)
    {
        foreach (var bunch in pipeline)
            if (bunch != current) bunch.items.Remove(item);
    }

    /// <summary>Cancels the current move, because its board has been removed.</summary>
    internal void CancelMove()
    {
        pipeline.Clear();
        _DestoryTime = 0;
    }

    /// <summary>Reports the board to the server at the end of a move.</summary>
    public static void SendEnd()
    {
        if (Game is { } game && !game.IsSpectator()) game.JudeTurnRound();
    }

    /// <summary>Ends the previous move at once if the board is at rest, so that the player can make the next one.</summary>
    internal void EndMoveEarly()
    {
        if (_DestoryTime == 0
            || pipeline.Count > 0
            || LevelManager.Instance is not { findMatchesStarted: false } manager
            || !manager.IsStopFallingActual()
            || manager.GetCombineCount() > 0)
            return;
        SendEnd();
        _DestoryTime = 0;
    }

    protected override void OnStart() => StartRoutine(DestroyingPipelineCor());

    private static SubGameEliminate? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>();

    private static bool IsInReach(Item specialPiece, Square square)
    {
        if (specialPiece.square is not { } center) return false;
        return specialPiece.nextType switch
        {
            ItemsTypes.PACKAGE => Math.Abs(square.col - center.col) + Math.Abs(square.row - center.row) <= PackageReach,
            ItemsTypes.HORIZONTAL_STRIPED => square.col == center.col,
            ItemsTypes.VERTICAL_STRIPED => square.row == center.row,
            _ => false,
        };
    }

    private IEnumerator DestroyingPipelineCor()
    {
        while (true)
        {
            if (pipeline.Count == 0)
            {
                EndMoveIfBoardIsAtRest();
            }
            else
            {
                _DestoryTime = World.Time.Now;
                // Each sweep removes its group from the list, so this loop skips every second group. The outer loop handles the rest.
                for (var i = 0; i < pipeline.Count; i++)
                {
                    var sweep = Sweep(pipeline[i]);
                    while (sweep.MoveNext()) yield return sweep.Current;
                }
            }
            yield return Wait.Step;
        }
    }

    private void EndMoveIfBoardIsAtRest()
    {
        if (_DestoryTime == 0 || LevelManager.Instance is not { } manager) return;
        // Call IsStopFalling first, so that it runs in every step. It measures how long the pieces have been still.
        if (!manager.IsStopFalling() || manager.findMatchesStarted)
        {
            _DestoryTime = World.Time.Now;
        }
        else if (World.Time.Now - _DestoryTime > Stillness)
        {
            _DestoryTime = World.Time.Now;
            if (manager.GetCombineCount() > 0) return;
            SendEnd();
            _DestoryTime = 0;
        }
    }
}
