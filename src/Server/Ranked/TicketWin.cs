namespace Server;

/// <summary>What a pair has won with a ticket.</summary>
public sealed class TicketWin
{
    public string[] Names = [];
    public int Type;
    public int Coins;
}
