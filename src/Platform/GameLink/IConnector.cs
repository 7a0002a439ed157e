namespace Platform;

/// <summary>Opens connections to game servers, either over the network or, in tests, within the same process.</summary>
public interface IConnector
{
    Task<ITransport> Open(string host, int port, CancellationToken cancel);
}
