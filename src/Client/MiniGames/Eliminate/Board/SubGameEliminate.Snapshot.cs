using DefProto;
using Mellowfig.Scripts.Core;

namespace Client;

/// <summary>The board as the server holds it, and as this client reports it.</summary>
public sealed partial class SubGameEliminate
{
    private SCMatchThreeOperationEndPush? _SCMatchThreeOperationEndPush;

    /// <summary>The move that is being played.</summary>
    public long OperationUid { get; private set; }

    /// <summary>How many groups have been reported for this move.</summary>
    public int DestoryTimes { get; set; }

    /// <summary>The colour of a cell when the last move ended; -1 when the server hasn't told.</summary>
    public int GetColor(int x, int y) => GetColor(_SCMatchThreeOperationEndPush?.OperationEnd?.Board, x, y);

    internal static int GetColor(IList<MatchThree.Types.Row>? board, int x, int y) =>
        board is not null && y >= 0 && y < board.Count && x >= 0 && x < board[y].Items.Count ? board[y].Items[x].Color : -1;

    /// <summary>A move begins: the board calls this when it is ready to play it.</summary>
    public void OnSCMatchThreeOperationPush(SCMatchThreeOperationPush push)
    {
        OperationUid = push.OperationUuid;
        if (push.Operation is { } operation) SetRandSeed(operation.RandSeed);
        DestoryTimes = 0;
    }

    /// <summary>Who came in the middle of a move has not seen how the pieces were mixed after it.</summary>
    private bool HasMissedMixing =>
        OperationUid == 0
        && _SCMatchThreeOperationEndPush?.OperationEnd is { } end
        && LevelManager.Instance?.IsDifferentFrom(end.Board) == true;

    /// <summary>Keeps the server's board; the first one of a game is laid out at once.</summary>
    public void OnSCMatchThreeOperationEndPush(SCMatchThreeOperationEndPush push)
    {
        _SCMatchThreeOperationEndPush = push;
        if (SCMatchThreeInfoData?.State == MatchThree.Types.State.SRunning && (_IsInitItem || HasMissedMixing)) RebuildAll();
    }

    /// <summary>Lays the board out anew, as the server told it last.</summary>
    public void RebuildAll()
    {
        if (LevelManager.Instance is { } board)
        {
            board.DestoryAllFieldBoards();
            board.gameStatus = GameState.PrepareGame;
        }
        _IsInitItem = false;
    }

    /// <summary>Reports the board at the end of a move.</summary>
    public void JudeTurnRound()
    {
        if (SCMatchThreeInfoData is not { } info) return;
        var end = new MatchThree.Types.OperationEnd
        {
            OperationType = MatchThree.Types.OperationType.OtMoveItem,
            Player = new MatchThree.Types.Player { Uid = info.CurrentPlayerUid },
        };
        var squares = LevelManager.Instance?.field?.squaresArray ?? [];
        for (var i = 0; i < squares.Length; i++)
        {
            if (i % Columns == 0) end.Board.Add(new MatchThree.Types.Row());
            end.Board[^1].Items.Add(new MatchThree.Types.Item
            {
                X = i % Columns,
                Y = i / Columns,
                Color = squares[i].Item?.BoardColor ?? 1,
                ItemType = MatchThree.Types.ItemType.ItNormal,
            });
        }
        GameService.Instance.OnCSMatchThreeOperationEnd(info.RoundId, OperationUid, end);
    }
}
