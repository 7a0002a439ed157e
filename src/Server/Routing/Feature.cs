namespace Server;

/// <summary>
/// One subject of the park: its rules, its state and its routes, in a folder of its own. There is one of each class for
/// every server; all its methods run one at a time.
/// </summary>
public abstract class Feature(ParkServer server)
{
    protected ParkServer Server => server;

    /// <summary>Someone has logged in; the reply is not sent yet.</summary>
    public virtual void OnLogin(Player player) { }

    /// <summary>Someone's connection has ended.</summary>
    public virtual void OnLogout(Player player) { }

    /// <summary>Someone stands in a scene. Pushes from here reach them after the reply to their join.</summary>
    public virtual void OnJoined(Scene scene, Player player) { }

    /// <summary>Someone is about to leave a scene.</summary>
    public virtual void OnLeaving(Scene scene, Player player) { }
}
