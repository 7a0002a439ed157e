namespace Server;

/// <summary>An open invitation from one player to another, for example to a ride, a duel or a team.</summary>
/// <param name="scene">The scene in which both players have to stay, or null if the invitation is valid everywhere.</param>
internal abstract class Invitation(Player from, Player to, Scene? scene = null)
{
    public Player From => from;

    public Player To => to;

    public Scene? Scene => scene;

    /// <summary>Ends the invitation if it isn't answered in time.</summary>
    public ServerClock.Timer? Expiry { get; set; }

    /// <summary>
    /// Returns whether this invitation replaces an earlier one. Usually, players can send only one of each type at a time.
    /// </summary>
    public virtual bool Replaces(Invitation earlier) => earlier.GetType() == GetType() && earlier.From == from;

    /// <summary>Tells both players why an invitation wasn't accepted.</summary>
    /// <param name="endedBy">The player who ended the invitation, if any. This player isn't notified.</param>
    public abstract void NotifyEnd(InvitationEnd reason, Player? endedBy);
}
