namespace Server;

/// <summary>Who sits on a place of a lobby, and whether they are ready.</summary>
/// <param name="now">When they sit down.</param>
public sealed class Seat(Player player, DateTimeOffset now)
{
    public Player Player => player;

    /// <summary>When they last did something in the lobby.</summary>
    public DateTimeOffset LastDeed { get; set; } = now;

    public bool IsReady { get; set; } = player is Resident;

    /// <summary>The player's line was lost in the middle of a round; the seat waits for them.</summary>
    public bool IsAway { get; set; }

    /// <summary>How the player did in the last round.</summary>
    public GameResult? Result { get; set; }
}
