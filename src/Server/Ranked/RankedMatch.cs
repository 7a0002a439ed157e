using Tables;

namespace Server;

/// <summary>A match in which two pairs play the same game at the same time. The first pair to finish wins.</summary>
public sealed record RankedMatch(TableQualifying_Game Game, long EntryTime, RankedSide[] Sides)
{
    public RankedSide? Winner { get; set; }

    public bool IsDecided => Winner is not null;

    public RankedSide? FindSide(Lobby lobby) => Array.Find(Sides, side => side.Lobby == lobby);

    public RankedSide GetOpponents(RankedSide side) => Sides[0] == side ? Sides[1] : Sides[0];
}
