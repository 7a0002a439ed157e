namespace Server;

/// <summary>An occupied seat in a lobby, and the state of its player.</summary>
/// <param name="now">The time at which the player sits down.</param>
public sealed class Seat(Player player, DateTimeOffset now)
{
    public Player Player => player;

    public bool IsReady { get; private set; } = player is Resident;

    /// <summary>When the player sat down, became ready, or stopped being ready.</summary>
    public DateTimeOffset Since { get; private set; } = now;

    /// <summary>The player who has invited the resident in this seat, or null.</summary>
    internal Player? Inviter { get; init; }

    /// <summary>Whether the player mustn't be moved to another seat, because they chose this one or had it in the last round.</summary>
    public bool IsFixed { get; set; }

    /// <summary>Whether the player has lost the connection during a round. The seat is kept for them for a while.</summary>
    public bool IsAway { get; set; }

    public GameResult? Result { get; set; }

    public void SetReady(bool isReady, DateTimeOffset now) => (IsReady, Since) = (isReady, now);
}
