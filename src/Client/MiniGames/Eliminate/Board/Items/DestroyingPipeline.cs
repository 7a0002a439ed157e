using System.Collections;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;

namespace Mellowfig.Scripts.Items;

/// <summary>Takes matched pieces off the board, group after group, tells the server of each, and ends the move when all is still.</summary>
public sealed partial class DestroyingPipeline : SingletonOnce<DestroyingPipeline>
{
    private const float Stillness = 1;
    private const int PackageReach = 2;

    private readonly List<DestroyBunch> pipeline = [];

    /// <summary>When something has gone or moved last in this move; 0 when no move waits for its end.</summary>
    internal double _DestoryTime { get; set; }

    /// <summary>Queues a group; what it has earned sweeps more along.</summary>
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
                if (square.Item is { } item && IsSwept(special, square) && !items.Contains(item)) items.Add(item);
        items = [.. items.OrderBy(item => item.square?.row).ThenBy(item => item.square?.col)];
        // Before anything goes: what lies beside it then hangs on each client's frames.
        foreach (var item in items.OfType<ItemMulticolor>()) item.Aim();
        pipeline.Add(new DestroyBunch(items, delays, callback));
    }

    /// <summary>A piece has gone another way.</summary>
    public void CheckDestroyItem(Item item)
    {
        foreach (var bunch in pipeline)
            if (bunch != current) bunch.items.Remove(item);
    }

    /// <summary>The board is gone, and with it the move.</summary>
    internal void Forget()
    {
        pipeline.Clear();
        _DestoryTime = 0;
    }

    /// <summary>Tells the server how the board stands after the move.</summary>
    public static void SendEnd()
    {
        if (Game is { } game && !game.IsSpectator()) game.JudeTurnRound();
    }

    /// <summary>The player goes on before the last move has ended: the board is at rest already, so it ends now.</summary>
    internal void EndEarly()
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

    private static bool IsSwept(Item special, Square square)
    {
        if (special.square is not { } center) return false;
        return special.nextType switch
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
                CheckEnd();
            }
            else
            {
                _DestoryTime = World.Time.Now;
                // A finished group makes room for the next one, whose turn comes with the next sweep.
                for (var i = 0; i < pipeline.Count; i++)
                {
                    var sweep = Sweep(pipeline[i]);
                    while (sweep.MoveNext()) yield return sweep.Current;
                }
            }
            yield return Wait.Step;
        }
    }

    private void CheckEnd()
    {
        if (_DestoryTime == 0 || LevelManager.Instance is not { } manager) return;
        // Asked in every step, so that all clients wait equally long between the groups of a chain.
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
