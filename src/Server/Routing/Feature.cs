using DefProto;

namespace Server;

/// <summary>
/// One subject of the park: its rules, its state and its routes, in a folder of its own. There is one of each class for
/// every server; all its methods run one at a time. Whatever a method stores or pushes takes effect when the whole
/// request is done; when it throws, none of it does, and whoever asked has to come in again.
/// </summary>
public abstract class Feature(ParkServer server)
{
    protected ParkServer Server => server;

    /// <summary>Someone has logged in; the reply is not sent yet.</summary>
    public virtual void OnLogin(Player player) { }

    /// <summary>Someone has logged out, or their connection has ended.</summary>
    public virtual void OnLogout(Player player) { }

    /// <summary>A scene begins, still empty.</summary>
    public virtual void OnOpened(Scene scene) { }

    /// <summary>A scene ends: nobody has been there for a while.</summary>
    public virtual void OnClosed(Scene scene) { }

    /// <summary>
    /// Nothing has come from a player for a quarter of a minute. Their line may be cut, and may come back. This is told every few seconds
    /// until it does, or is given up.
    /// </summary>
    internal virtual void OnSilent(Player player) { }

    /// <summary>Those whose connection has ended, and whose place here waits for them for a while.</summary>
    internal virtual IEnumerable<Player> AwayPlayers => [];

    /// <summary>Those who play with a player here, and wait for them. The player may be among them.</summary>
    internal virtual IEnumerable<Player> MatesOf(Player player) => [];

    /// <summary>Someone stands in a scene. Pushes from here reach them after the reply to their join.</summary>
    public virtual void OnJoined(Scene scene, Player player) { }

    /// <summary>Someone is about to leave a scene.</summary>
    public virtual void OnLeaving(Scene scene, Player player) { }

    /// <summary>Whether a player takes part in what is said in a voice room of this subject's.</summary>
    internal virtual bool MayHear(Player player, string room) => false;

    /// <summary>Adds what this subject has to say to the reply to a login.</summary>
    public virtual void Describe(Player player, SCLogin login) { }

    /// <summary>Adds what others get to know of a player when they meet.</summary>
    public virtual void Describe(Player player, DefProto.Player record) { }

    /// <summary>Adds what is in a scene to the reply to a join.</summary>
    public virtual void Describe(Scene scene, SCRoomSceneJoin join) { }
}
