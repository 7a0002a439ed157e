namespace Platform;

/// <summary>Opens lines: over the network in play, through memory in tests.</summary>
public interface ILineMaker
{
    Task<ILine> Open(string host, int port, CancellationToken cancel);
}
