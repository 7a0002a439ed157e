namespace Server;

/// <summary>A taken seat in a lobby: who sits there, and whether they are ready.</summary>
/// <param name="now">The time at which they sit down.</param>
public sealed class Seat(Player player, DateTimeOffset now)
{
    public Player Player => player;

    public bool IsReady { get; private set; } = player is Resident;

    /// <summary>When the player sat down, or last changed whether they are ready.</summary>
    public DateTimeOffset Since { get; private set; } = now;

    /// <summary>Whether a player has invited the resident who sits here.</summary>
    public bool IsChosen { get; init; }

    /// <summary>Whether the player has chosen this seat, or had it in the last round. If so, they aren't moved to another one.</summary>
    public bool IsFixed { get; set; }

    /// <summary>Whether the player has lost the connection during a round. The seat is kept for them for a while.</summary>
    public bool IsAway { get; set; }

    public GameResult? Result { get; set; }

    public void SetReady(bool isReady, DateTimeOffset now) => (IsReady, Since) = (isReady, now);
}
