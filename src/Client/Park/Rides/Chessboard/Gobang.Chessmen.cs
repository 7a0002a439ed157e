/*
 * Makes the visible pieces match what the server reports. UpdateChessmanOnBoard handles the pieces
 * that lie on the board, and UpdateChessmanOnHandle those being held, with at most one per colour.
 * The two are linked by RestoreChessesPos: a piece that is released to go back leaves its last
 * position there, and the board update lets it fly from that point.
 */
using DefProto;
using HandsRemoveType = DefProto.ChessboardState.Types.HandsRemoveType;
using PieceOnHands = DefProto.ChessboardState.Types.PieceOnHands;
using PieceType = DefProto.ChessboardState.Types.PieceType;

namespace Client;

/// <summary>Shows the pieces on a chessboard, and those in the two players' hands.</summary>
public sealed partial class Gobang
{
    /// <summary>
    /// The centre of the board is 0, so coordinates run from -9 to 9, which makes 19 lines in each
    /// direction.
    /// </summary>
    private const int LastLine = 9;
    private const float AudioRange = 8;
    private const float FlightTime = 0.2f;
    private const float HeapHeight = 0.2f;
    private const float HandTime = 0.05f;
    private const float HeldScale = 1.2f;

    private readonly Dictionary<long, Chessman> OnBoardChessmanDict = [];
    /// <summary>
    /// Start positions for returning pieces, by piece ID. Each entry is used up when the piece
    /// appears on the board again.
    /// </summary>
    private readonly Dictionary<long, Vector3> RestoreChessesPos = [];
    private Chessman? WhiteHandleChessman;
    private Chessman? BlackHandleChessman;
    /// <summary>
    /// The last position given to MoveOwnHand. It is kept even while the hand is empty, so that a
    /// new piece can appear there.
    /// </summary>
    private Vector3 ownHand;

    /// <summary>How many white pieces have been picked up since the park was loaded, for usage statistics.</summary>
    [NotASetting]
    public int WhiteChessmanMoveCount { get; private set; }

    [NotASetting]
    public int BlackChessmanMoveCount { get; private set; }

    public static bool IsValidCoord(int x, int y) => x is >= -LastLine and <= LastLine && y is >= -LastLine and <= LastLine;

    /// <summary>
    /// The grid's y runs along the board's local Z axis. With a GridSize of 0.125, the point (2,
    /// -3) lies at local X 0.25 and Z -0.375.
    /// </summary>
    public Vector3 BoardCoordToWorldPosition(float x, float y) =>
        Transform.ToWorld(new Vector3(x * GridSize, BoardSurfaceHeight, y * GridSize));

    /// <summary>
    /// Reverses BoardCoordToWorldPosition and rounds to the nearest crossing: with a GridSize of
    /// 0.125, a local X of 0.3 gives 2.4 and so 2. The result may lie outside the board, which
    /// IsValidCoord can tell.
    /// </summary>
    public (int X, int Y) WorldPositionToBoardCoord(Vector3 point)
    {
        var local = Transform.ToLocal(point with { Y = Transform.Position.Y + BoardSurfaceHeight }) / GridSize;
        return ((int)MathF.Round(local.X), (int)MathF.Round(local.Z));
    }

    /// <summary>Returns the piece that the local player is holding, or null.</summary>
    public Chessman? GetSelfHandleChessman() =>
        WhitePlayer is { isSelf: true } && WhiteHandleChessman is { } white ? white
            : BlackPlayer is { isSelf: true } ? BlackHandleChessman
            : null;

    /// <summary>Moves the local player's hand, and the piece in it, if any.</summary>
    public void MoveOwnHand(Vector3 position)
    {
        ownHand = position;
        GetSelfHandleChessman()?.TweenToTarget(position, HandTime);
    }

    /// <summary>Adds and removes pieces, so that the board shows the server's state.</summary>
    public void UpdateChessmanOnBoard(IDictionary<long, ChessboardState.Types.Piece> pieces)
    {
        // ToList completes the search before the loop starts to remove entries.
        foreach (var (id, gone) in OnBoardChessmanDict.Where(one => !pieces.ContainsKey(one.Key)).ToList())
        {
            OnBoardChessmanDict.Remove(id);
            Util.DestroySceneObject(gone);
        }
        foreach (var (id, piece) in pieces)
        {
            // A piece that is already shown stays as it is. Its Pos is read only when its object
            // is created.
            if (OnBoardChessmanDict.ContainsKey(id)) continue;
            var chessman = Chessman.CreateChessman(id, piece.PieceType == PieceType.PtWhite);
            var target = BoardCoordToWorldPosition(piece.Pos?.X ?? 0, piece.Pos?.Y ?? 0);
            chessman.Transform.Rotation = Transform.Rotation;
            chessman.Transform.Position = target;
            if (RestoreChessesPos.Remove(id, out var from))
            {
                chessman.Transform.Position = from;
                chessman.TweenToTarget(target, FlightTime);
            }
            OnBoardChessmanDict.Add(id, chessman);
        }
    }

    /// <summary>Updates the pieces that the two players are holding.</summary>
    public void UpdateChessmanOnHandle(SCChessboardSyncPush push)
    {
        // Every chessboard listens to the same event, so pushes for other boards arrive here too.
        if (push.FacilityId != ID) return;
        // A hand is null if the seat is empty or the push has no entry for its player.
        // ReleaseHeldPiece then removes the piece without a sound.
        var (white, black) = (FindHand(WhitePlayer), FindHand(BlackPlayer));
        ReleaseHeldPiece(ref WhiteHandleChessman, white);
        ReleaseHeldPiece(ref BlackHandleChessman, black);
        ShowHeldPiece(ref WhiteHandleChessman, white, WhitePlayer);
        ShowHeldPiece(ref BlackHandleChessman, black, BlackPlayer);

        PieceOnHands? FindHand(Player? player) =>
            player is not null && push.OnHandsPieces.TryGetValue(player.playerData.uid, out var hand) ? hand : null;
    }

    private static Vector3 GetHandPosition(PieceOnHands hand) => hand.Piece.Pos;

    /// <summary>
    /// Takes away a held piece unless the server still reports the hand as idle, which here means
    /// that it keeps its piece.
    /// </summary>
    private void ReleaseHeldPiece(ref Chessman? held, PieceOnHands? hand)
    {
        if (held is not { } chessman || hand is { RemoveType: HandsRemoveType.HrtIdle }) return;
        // Empty the hand before the flight to the heap, so that the next push can already show a
        // new piece in it.
        held = null;
        switch (hand?.RemoveType)
        {
            case HandsRemoveType.HrtDel:
                var heap = FindPart(chessman.IsWhiteSide ? "WhiteChessHeap" : "BlackChessHeap").Transform.Position;
                // The object must outlive this method until it has landed. The callback uses the
                // local variable because a lambda can't capture a ref parameter.
                chessman.TweenToTarget(heap + new Vector3(0, HeapHeight, 0), FlightTime, () => Util.DestroySceneObject(chessman));
                return;
            case HandsRemoveType.HrtRestore:
                RestoreChessesPos[chessman.ID] = chessman.Transform.Position;
                break;
        }
        Util.DestroySceneObject(chessman);
        if (hand is not null)
            SoundManager.Instance.PlayEffectMusic(
                "Assets/Art_Demo/Environment/RomanticPark/Sound/Gobang.mp3", range: AudioRange, position: Transform.Position);
    }

    private void ShowHeldPiece(ref Chessman? held, PieceOnHands? hand, Player? player)
    {
        if (hand is not { RemoveType: HandsRemoveType.HrtIdle, Piece: { } piece }) return;
        // The local player's piece starts at the local hand position, and the opponent's at the
        // position in the push.
        var position = player is { isSelf: true } ? ownHand : GetHandPosition(hand);
        if (held is null)
        {
            var isWhite = piece.PieceType == PieceType.PtWhite;
            held = Chessman.CreateChessman(piece.Id, isWhite);
            held.Transform.Position = position;
            held.Transform.LocalScale = new Vector3(HeldScale);
            // Counted only when the held object is created, so later pushes that merely move the
            // same piece add nothing.
            if (isWhite) WhiteChessmanMoveCount++;
            else BlackChessmanMoveCount++;
        }
        // Don't move the local player's piece, because it already follows the mouse or finger.
        if (player is not { isSelf: true }) held.TweenToTarget(position, HandTime);
    }
}
