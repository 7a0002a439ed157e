using System.IO.Pipelines;

namespace Platform;

/// <summary>
/// Connects a client to a server in the same process. Messages are handled at once, on the thread that sends them, so tests don't have to
/// wait.
/// </summary>
/// <param name="serve">Receives the server's end of each new connection.</param>
public sealed class MemoryConnector(Action<IDuplexPipe> serve) : IConnector
{
    private static readonly PipeOptions Inline = new(
        readerScheduler: PipeScheduler.Inline, writerScheduler: PipeScheduler.Inline, pauseWriterThreshold: 0,
        useSynchronizationContext: false);

    public Task<ITransport> Open(string host, int port, CancellationToken cancel)
    {
        var toServer = new Pipe(Inline);
        var toClient = new Pipe(Inline);
        serve(new End(toServer.Reader, toClient.Writer));
        return Task.FromResult<ITransport>(new End(toClient.Reader, toServer.Writer));
    }

    private sealed class End(PipeReader input, PipeWriter output) : ITransport
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;

        public async ValueTask DisposeAsync()
        {
            await output.CompleteAsync().ConfigureAwait(false);
            await input.CompleteAsync().ConfigureAwait(false);
        }
    }
}
