namespace Server;

/// <summary>Something that one player has asked another: to ride along, to fight, to join a team.</summary>
/// <param name="scene">Where both have to stay meanwhile; none when it holds wherever they are.</param>
internal abstract class Invitation(Player from, Player to, Scene? scene = null)
{
    public Player From => from;

    public Player To => to;

    public Scene? Scene => scene;

    /// <summary>Whether another one ends with this; who asks a second player has given up on the first.</summary>
    public virtual bool Replaces(Invitation before) => before.GetType() == GetType() && before.From == from;

    /// <summary>Tells both that nothing comes of it, and why.</summary>
    /// <param name="by">Who has ended it, and knows; none when time is up.</param>
    public abstract void NotifyEnd(InvitationEnd how, Player? by);
}
