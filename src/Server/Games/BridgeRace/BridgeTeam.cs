namespace Server;

/// <summary>Two who race together.</summary>
internal sealed class BridgeTeam(int id)
{
    private const int BrickPoints = 10;
    private const int FirstPrize = 400;
    private const int PrizeStep = 100;

    public int Id => id;

    /// <summary>Bricks that the team has laid.</summary>
    public int Laid { get; set; }

    /// <summary>1 for who was first at the end; 0 for who hasn't come there.</summary>
    public int Place { get; set; }

    public int Points => Laid * BrickPoints + (Place == 0 ? 0 : FirstPrize - (Place - 1) * PrizeStep);
}
