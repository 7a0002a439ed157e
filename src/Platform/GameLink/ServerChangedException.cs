namespace Platform;

/// <summary>A server shows another certificate than when it was first met: it was set up anew, or it is somebody else.</summary>
/// <param name="trust">Remembers the new certificate in place of the old one.</param>
public sealed class ServerChangedException(string server, Action trust)
    : IOException($"{server} is not the server it was: its certificate has changed.")
{
    /// <summary>Lets the next connection take this server for the right one.</summary>
    public void Trust() => trust();
}
