namespace Server;

/// <summary>An open invitation from one player to another, for example to a ride, a duel or a team.</summary>
/// <param name="scene">The scene in which both players have to stay, or null if the invitation is valid everywhere.</param>
internal abstract class Invitation(Player from, Player to, Scene? scene = null)
{
    public Player From => from;

    public Player To => to;

    public Scene? Scene => scene;

    /// <summary>
    /// Returns whether this invitation replaces an earlier one. Usually, a player can have only one open invitation of each type.
    /// </summary>
    public virtual bool Replaces(Invitation earlier) => earlier.GetType() == GetType() && earlier.From == from;

    /// <summary>Tells both players that the invitation has ended without being accepted, and why.</summary>
    /// <param name="endedBy">The player who has ended it. They get no message. Null if time is up.</param>
    public abstract void NotifyEnd(InvitationEnd reason, Player? endedBy);
}
