namespace Server;

/// <summary>Who sits on a place of a lobby, and whether they are ready.</summary>
/// <param name="now">When they sit down.</param>
public sealed class Seat(Player player, DateTimeOffset now)
{
    public Player Player => player;

    public bool IsReady { get; private set; } = player is Resident;

    /// <summary>When they sat down, or got ready.</summary>
    public DateTimeOffset Since { get; private set; } = now;

    /// <summary>A resident whom a player wanted here.</summary>
    public bool IsChosen { get; init; }

    /// <summary>The player has taken exactly this one, or had it in the last round: nobody puts them elsewhere.</summary>
    public bool IsKept { get; set; }

    /// <summary>The player's line was lost in the middle of a round; the seat waits for them.</summary>
    public bool IsAway { get; set; }

    /// <summary>How the player did in the last round.</summary>
    public GameResult? Result { get; set; }

    public void GetReady(bool isReady, DateTimeOffset now) => (IsReady, Since) = (isReady, now);
}
