using System.IO.Pipelines;

namespace Platform;

/// <summary>An open line to a server, over whatever carries it.</summary>
public interface ITransport : IDuplexPipe, IAsyncDisposable
{
    /// <summary>How long nothing has come from the other end; a line that can't be cut is never silent.</summary>
    TimeSpan Silence => TimeSpan.Zero;
}
