/*
 * Links a piece object on the board to its reported data, which IsOccupation reads.
 */
using Piece = DefProto.Gobang.Types.Piece;

namespace Client;

public sealed class SubGameGobangPieceItem : Component
{
    [NotASetting]
    public Piece? Piece { get; private set; }

    public void SetData(Piece piece) => Piece = piece;
}
