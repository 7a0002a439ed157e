namespace Server;

/// <summary>A prize that a pair has won with a scratch ticket.</summary>
public sealed class TicketWin
{
    public long[] Uids = [];
    public string[] Names = [];
    public int Type;
    public int Coins;
}
