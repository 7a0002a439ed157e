namespace Platform;

/// <summary>A server shows another certificate than when it was first met: it was set up anew, or it is somebody else.</summary>
public sealed class ServerChangedException(string server, string file)
    : IOException($"{server} is not the server it was: its certificate has changed. If that is right, remove its line from {file}.");
