using System.IO.Pipelines;

namespace Platform;

/// <summary>An open connection to a server, which sends and receives bytes.</summary>
public interface ITransport : IDuplexPipe, IAsyncDisposable
{
    /// <summary>How long nothing has arrived from the server. It is always zero for connections that can't break.</summary>
    TimeSpan Silence => TimeSpan.Zero;
}
