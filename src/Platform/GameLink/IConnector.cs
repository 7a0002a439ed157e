namespace Platform;

/// <summary>Opens connections to game servers. The game connects over the network, and tests connect within their own process.</summary>
public interface IConnector
{
    Task<ITransport> Open(string host, int port, CancellationToken cancel);
}
