using Tables;

namespace Server;

/// <summary>
/// Two pairs who play the same game at the same time. Whoever is through first wins; when neither gets through, whoever has come further.
/// </summary>
public sealed record RankedMatch(TableQualifying_Game Game, long EntryTime, RankedSide[] Sides)
{
    public RankedSide? Winner { get; set; }

    public bool IsDecided => Winner is not null;

    public RankedSide? Of(Lobby lobby) => Array.Find(Sides, side => side.House == lobby);

    public RankedSide Against(RankedSide side) => Sides[0] == side ? Sides[1] : Sides[0];
}
