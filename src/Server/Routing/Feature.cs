using DefProto;

namespace Server;

/// <summary>
/// Base class of the park's features, such as the chat or the shop. Features need no locks, because the server handles one request at a
/// time.
/// </summary>
public abstract class Feature(ParkServer server)
{
    protected ParkServer Server => server;

    /// <summary>Called when a player logs in, before the reply is sent.</summary>
    public virtual void OnLogin(Player player) { }

    /// <summary>Called when a player logs out or loses the connection.</summary>
    public virtual void OnLogout(Player player) { }

    /// <summary>Called when a new scene opens, while it's still empty.</summary>
    public virtual void OnOpened(Scene scene) { }

    /// <summary>Called when a scene closes because it has been empty for a while.</summary>
    public virtual void OnClosed(Scene scene) { }

    /// <summary>Called every few seconds while a player's client doesn't respond.</summary>
    internal virtual void OnSilent(Player player) { }

    /// <summary>Players who have lost the connection, and whose places are kept free for a while.</summary>
    internal virtual IEnumerable<Player> AwayPlayers => [];

    /// <summary>Returns everyone who is in the same activity as a player, such as a duel. The result may include the player.</summary>
    internal virtual IEnumerable<Player> GetFellowPlayers(Player player) => [];

    /// <summary>Called when a player has entered a scene. Messages sent here reach the player after the reply to their request.</summary>
    public virtual void OnJoined(Scene scene, Player player) { }

    /// <summary>Called when a player is about to leave a scene.</summary>
    public virtual void OnLeaving(Scene scene, Player player) { }

    /// <summary>Returns whether a player may take part in a voice room that belongs to this feature.</summary>
    internal virtual bool CanJoinVoiceRoom(Player player, string room) => false;

    /// <summary>Adds this feature's data to the reply that a player gets when they log in.</summary>
    public virtual void AddDetails(Player player, SCLogin login) { }

    /// <summary>Adds this feature's data to the record that other clients receive about a player.</summary>
    public virtual void AddDetails(Player player, DefProto.Player record) { }

    /// <summary>Adds this feature's data to the reply that a player gets when they enter a scene.</summary>
    public virtual void AddDetails(Scene scene, SCRoomSceneJoin join) { }
}
