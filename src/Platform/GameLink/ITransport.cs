using System.IO.Pipelines;

namespace Platform;

/// <summary>An open connection to a server, which sends and receives bytes.</summary>
public interface ITransport : IDuplexPipe, IAsyncDisposable
{
    /// <summary>The time since anything last arrived from the server. It is always zero for connections that can't break.</summary>
    TimeSpan Silence => TimeSpan.Zero;
}
