namespace Platform;

/// <summary>Opens lines: over the network in play, through memory in tests.</summary>
public interface IConnector
{
    Task<ITransport> Open(string host, int port, CancellationToken cancel);
}
