using DefProto;
using Mellowfig.Scripts.Core;

namespace Client;

/// <summary>Exchanges the state of the match-three board with the server.</summary>
public sealed partial class SubGameEliminate
{
    private SCMatchThreeOperationEndPush? _SCMatchThreeOperationEndPush;

    /// <summary>ID of the move that is being played.</summary>
    public long OperationUid { get; private set; }

    /// <summary>Number of removed groups that have been reported to the server during this move.</summary>
    public int DestoryTimes { get; set; }

    /// <summary>Returns the colour of a square at the end of the last move, or -1 if the server hasn't sent it.</summary>
    public int GetColor(int column, int row) => GetColor(_SCMatchThreeOperationEndPush?.OperationEnd?.Board, column, row);

    internal static int GetColor(IList<MatchThree.Types.Row>? board, int column, int row) =>
        board is not null && row >= 0 && row < board.Count && column >= 0 && column < board[row].Items.Count
            ? board[row].Items[column].Color : -1;

    /// <summary>Called when the board is ready to play a move that the server has announced.</summary>
    public void OnSCMatchThreeOperationPush(SCMatchThreeOperationPush push)
    {
        OperationUid = push.OperationUuid;
        if (push.Operation is { } operation) SetRandSeed(operation.RandSeed);
        DestoryTimes = 0;
    }

    /// <summary>Whether the player joined during a move, and now has an outdated board.</summary>
    private bool IsBoardOutdated =>
        OperationUid == 0
        && _SCMatchThreeOperationEndPush?.OperationEnd is { } end
        && LevelManager.Instance?.IsDifferentFrom(end.Board) == true;

    /// <summary>Stores the server's board at the end of a move, and rebuilds the player's board if necessary.</summary>
    public void OnSCMatchThreeOperationEndPush(SCMatchThreeOperationEndPush push)
    {
        _SCMatchThreeOperationEndPush = push;
        if (SCMatchThreeInfoData?.State == MatchThree.Types.State.SRunning && (_IsInitItem || IsBoardOutdated)) RebuildAll();
    }

    /// <summary>Rebuilds the board from the last state that the server has sent.</summary>
    public void RebuildAll()
    {
        if (LevelManager.Instance is { } board)
        {
            board.DestoryAllFieldBoards();
            board.gameStatus = GameState.PrepareGame;
        }
        _IsInitItem = false;
    }

    /// <summary>Sends the state of the board to the server at the end of a move.</summary>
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
