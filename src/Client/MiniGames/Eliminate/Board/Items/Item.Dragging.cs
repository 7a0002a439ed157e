using DefProto;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;

namespace Mellowfig.Scripts.Items;

/// <summary>
/// Lets the player drag a piece towards a neighbour. The piece moves only after the server has announced the move to all players.
/// </summary>
public abstract partial class Item
{
    /// <summary>Shortest drag that moves a piece, in world units.</summary>
    private const float ShortestDrag = 0.05f;

    private bool isHeld;

    /// <summary>The piece with which this one swaps places.</summary>
    internal Item? switchItem { get; private set; }

    internal bool dragThis
    {
        get => isHeld;
        set
        {
            isHeld = value;
            anim?.SetBool("held", value);
        }
    }

    /// <summary>Direction of the swap, or zero if none has been chosen. During a drag, this is the opposite direction.</summary>
    internal Vector3 switchDirection { get; set; }

    private Square? neighborSquare { get; set; }

    /// <summary>Called in every physics step to handle drags, and to let the piece fall.</summary>
    internal void UpdateDetect()
    {
        if (dragThis && !Manager.findMatchesStarted && switchDirection == default && Manager.inputHandler is { } input)
            SwitchDirection(new Vector3(input.GetMouseDelta(), 0));
        if (Manager.gameStatus != GameState.RegenLevel && field == Manager.field) CheckSquareBelow();
    }

    /// <summary>Chooses the neighbour towards which the player drags this piece, and sends the move to the server.</summary>
    /// <param name="reversedDrag">The opposite of the pointer's movement.</param>
    internal void SwitchDirection(Vector3 reversedDrag)
    {
        if (reversedDrag.Length() <= ShortestDrag) return;
        Manager.DragBlocked = true;
        switchItem = null;
        var (x, y) = (MathF.Abs(reversedDrag.X), MathF.Abs(reversedDrag.Y));
        switchDirection = x > y ? new Vector3(MathF.Sign(reversedDrag.X), 0, 0) : y > x
            ? new Vector3(0, MathF.Sign(reversedDrag.Y), 0) : default;
        neighborSquare = switchDirection switch
        {
            { X: > 0 } => square?.GetNeighborLeft(),
            { X: < 0 } => square?.GetNeighborRight(),
            { Y: > 0 } => square?.GetNeighborBottom(),
            { Y: < 0 } => square?.GetNeighborTop(),
            _ => null,
        };
        switchItem = neighborSquare?.Item;
        if (switchItem is null || !neighborSquare!.CanGoOut()) ResetDrag();
        else SendToServer(reversedDrag);
    }

    internal void ResetDrag()
    {
        dragThis = false;
        if (square is not null) PlaceOnSquare(this, square);
        if (switchItem is not null && neighborSquare is not null) PlaceOnSquare(switchItem, neighborSquare);
        neighborSquare = null;
        switchDirection = default;
        switchItem = null;
        Manager.DragBlocked = false;
    }

    private static void PlaceOnSquare(Item piece, Square target) =>
        piece.Transform.Position = target.Transform.Position + new Vector3(0, 0, Square.PieceDepth);

    private void SendToServer(Vector3 reversedDrag)
    {
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>() is not { SCMatchThreeInfoData: { } info } game
            || !game.IsSelfCurrentPlay())
            return;
        DestroyingPipeline.Instance?.EndMoveEarly();
        var move = new MatchThree.Types.MoveItemOp
        {
            SourceX = square!.col,
            SourceY = square.row,
            TargetX = neighborSquare!.col,
            TargetY = neighborSquare.row,
            Direction = reversedDrag,
        };
        var operation = new MatchThree.Types.Operation { OperationType = MatchThree.Types.OperationType.OtMoveItem, MoveItemOp = move };
        GameService.Instance.OnCSMatchThreeOperation(info.RoundId, operation, reply => game.SetRandSeed(reply.RandSeed));
    }
}
