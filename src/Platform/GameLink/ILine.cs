using System.IO.Pipelines;

namespace Platform;

/// <summary>An open line to a server, over whatever carries it.</summary>
public interface ILine : IDuplexPipe, IAsyncDisposable;
