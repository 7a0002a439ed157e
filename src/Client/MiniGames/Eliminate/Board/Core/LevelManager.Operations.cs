using System.Collections;
using DefProto;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Items;
using Item = Mellowfig.Scripts.Items.Item;

namespace Mellowfig.Scripts.Core;

/// <summary>Handles the player's drags on the match-three board, and plays the moves that the server announces.</summary>
public sealed partial class LevelManager
{
    private const float HalfSquare = 0.6f;

    /// <summary>Longest time that a new move waits for the previous one to finish, in seconds.</summary>
    private const float MaxMoveDelay = 2;

    private Routine? operationRoutine;
    private HintText? dragHint;

    /// <summary>Whether the board is being rebuilt. Moves from the server wait until it is ready.</summary>
    private bool forceRefresh;

    internal Item? lastDraggedItem { get; set; }

    internal Item? lastSwitchedItem { get; set; }

    internal Item? lastTouchedItem { get; private set; }

    /// <summary>Whether the player may touch only the pieces that are marked for the tutorial.</summary>
    internal bool tutorialTime { get; set; }

    /// <summary>Returns whether all pieces lie exactly on their squares, and no empty square is waiting for one.</summary>
    public bool IsStopFallingActual() => field is not { } board || Array.TrueForAll(board.squaresArray, IsAtRest);

    /// <summary>Returns whether the colours on this board differ from those on the server.</summary>
    public bool DifferentWithServer(SCMatchThreeOperationPush push) => IsDifferentFrom(push.Board);

    internal bool IsDifferentFrom(IList<MatchThree.Types.Row> serverBoard)
    {
        foreach (var square in field?.squaresArray ?? [])
            if (SubGameEliminate.GetColor(serverBoard, square.col, square.row) is not -1 and var known && known != square.Item?.BoardColor)
                return true;
        return false;
    }

    private static bool IsAtRest(Square square) =>
        square.IsNone() || !square.CanGoInto() && square.Item is null
        || square.Item is { destroying: false, falling: false, needFall: false } item
            && Vector2.DistanceSquared(Square.DropZ(item.Transform.Position), Square.DropZ(square.Transform.Position)) < 1e-8f;

    private void OnSCMatchThreeOperationPush(SCMatchThreeOperationPush push)
    {
        operationRoutine?.Stop();
        operationRoutine = StartRoutine(MatchThreeOperation(push));
    }

    private IEnumerator MatchThreeOperation(SCMatchThreeOperationPush push)
    {
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>() is not { } game) yield break;
        for (var arrivalTime = World.Time.Now; (findMatchesStarted || !IsStopFallingActual())
            && World.Time.Now - arrivalTime < MaxMoveDelay;)
            yield return null;
        var isStill = IsStopFallingActual();
        var isDifferent = isStill && DifferentWithServer(push);
        if ((!isStill || isDifferent) && game.SCMatchThreeInfoData?.State == MatchThree.Types.State.SRunning)
        {
            forceRefresh = true;
            game.RebuildAll();
            Util.ShowFlyText("您的网络异常，为您重置游戏");
            TrackPointManager.ReportInfoMsg(
                "match_color_error",
                $"reset game. StopFalling {isStill}; Different with server {isDifferent}; ping {HeartBeatManager.Instance.PingValue}");
        }
        while (forceRefresh) yield return null;
        game.OnSCMatchThreeOperationPush(push);
        // The server has already ended the previous move, so don't report its end again.
        DestroyingPipeline.Instance?._DestoryTime = 0;
        if (gameStatus == GameState.WaitForPopup) gameStatus = GameState.Playing;
        if (push.Operation is not { OperationType: MatchThree.Types.OperationType.OtMoveItem, MoveItemOp: { } move }) yield break;
        if (field?.GetSquare(move.SourceX, move.SourceY)?.Item is not { } item) yield break;
        var (source, target) = (new Vector3(move.SourceX, move.SourceY, 0), new Vector3(move.TargetX, move.TargetY, 0));
        // Show the move with a hand, but not to the player who made it.
        if (push.PlayerId != DataManager.Instance.uid)
            EventDispatcher.Instance.DispatchEvent(EventType.MatchThreeHandTip, new UISubGameEliminate.MovePos(source, target));
        lastTouchedItem?.dragThis = false;
        item.SwitchDirectionServer(source, target);
    }

    /// <summary>Picks up the piece under the pointer if it's the player's turn.</summary>
    private void MouseDown(Vector2 worldPosition)
    {
        if (Util.IsPointerOverUiElement()) return;
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()?.IsSelfCurrentPlay() != true
            || FindPieceAt(worldPosition) is not { } touched)
            return;
        if (gameStatus == GameState.RegenLevel) return;
        if (gameStatus != GameState.Playing) gameStatus = GameState.Playing;
        lastTouchedItem?.dragThis = false;
        lastTouchedItem = touched;
        if (tutorialTime && !touched.tutorialUsableItem || DragBlocked && !IsSettling) return;
        tutorialTime = false;
        if (touched.square?.CanGoOut() != true) return;
        touched.dragThis = true;
        touched.switchDirection = default;
    }

    private void MouseUp(Vector2 worldPosition)
    {
        if (IsSettling && lastTouchedItem is { dragThis: true } piece) StartRoutine(MoveOnceSettled(piece, worldPosition));
        else ReleasePiece(worldPosition);
    }

    /// <summary>Waits until the board is at rest, and then makes the move that the player has already finished.</summary>
    private IEnumerator MoveOnceSettled(Item piece, Vector2 pointerPosition)
    {
        while (findMatchesStarted) yield return null;
        if (lastTouchedItem != piece || !piece.dragThis) yield break;
        if (FindPieceAt(pointerPosition) != piece)
            piece.SwitchDirection(new Vector3(Square.DropZ(piece.Transform.Position) - pointerPosition, 0));
        ReleasePiece(pointerPosition);
    }

    private void ReleasePiece(Vector2 pointerPosition)
    {
        // Explain dragging to players who only click on pieces, because clicks don't move anything.
        if (lastTouchedItem is { dragThis: true } touched
            && touched.switchDirection == default
            && FindPieceAt(pointerPosition) == touched
            && !dragHint.IsAlive())
            dragHint = Util.ShowFlyText("拖动图案，和旁边的交换位置");
        lastTouchedItem?.dragThis = false;
        lastTouchedItem?.switchDirection = default;
    }

    private Item? FindPieceAt(Vector2 worldPosition)
    {
        foreach (var square in field?.squaresArray ?? [])
        {
            var distance = Vector2.Abs(Square.DropZ(square.Transform.Position) - worldPosition);
            if (distance.X > HalfSquare || distance.Y > HalfSquare) continue;
            if (square.Item is { } item) return item;
            // If the rules allow it, players can drag solid blocks. An invisible piece on the block makes this possible.
            if (!AdditionalSettings.SelectableSolidBlock
                || square.type is not (Level.SquareTypes.SolidBlock or Level.SquareTypes.ThrivingBlock or Level.SquareTypes.SpiralBlock))
                return null;
            var hidden = square.GenItem(falling: false, ItemsTypes.NONE, -1);
            hidden?.HideSprites(true);
            return hidden;
        }
        return null;
    }
}
