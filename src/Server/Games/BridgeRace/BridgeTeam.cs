namespace Server;

/// <summary>A team of two in a bridge race.</summary>
internal sealed class BridgeTeam(int id)
{
    private const int BrickPoints = 10;
    private const int FirstPrize = 400;
    private const int PrizeStep = 100;

    public int Id => id;

    public int BricksLaid { get; set; }

    /// <summary>The team's place at the finish, starting at 1, or 0 if it hasn't finished.</summary>
    public int FinishPlace { get; set; }

    public int Points => BricksLaid * BrickPoints + (FinishPlace == 0 ? 0 : FirstPrize - (FinishPlace - 1) * PrizeStep);
}
