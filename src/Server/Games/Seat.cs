namespace Server;

/// <summary>Who sits on a place of a lobby, and whether they are ready.</summary>
public sealed class Seat(Player player)
{
    public Player Player => player;

    public bool IsReady { get; set; } = player is Resident;

    /// <summary>The player's line was lost in the middle of a round; the seat waits for them.</summary>
    public bool IsAway { get; set; }

    /// <summary>How the player did in the last round.</summary>
    public GameResult? Result { get; set; }
}
