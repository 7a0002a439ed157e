using System.IO.Pipelines;

namespace Platform;

/// <summary>A connection over a network stream. Data waits in memory until the stream can send it.</summary>
internal sealed class StreamTransport : ITransport
{
    // Without a limit, the writer never has to wait for a slow network.
    private readonly Pipe outgoing = new(new PipeOptions(pauseWriterThreshold: 0));
    private readonly Stream stream;
    private readonly Task sending;

    public StreamTransport(Stream stream)
    {
        this.stream = stream;
        Input = PipeReader.Create(stream);
        sending = SendOutgoing();
    }

    public PipeReader Input { get; }

    public PipeWriter Output => outgoing.Writer;

    public async ValueTask DisposeAsync()
    {
        await outgoing.Writer.CompleteAsync().ConfigureAwait(false);
        await stream.DisposeAsync().ConfigureAwait(false);
        await sending.ConfigureAwait(false);
        await Input.CompleteAsync().ConfigureAwait(false);
    }

    private async Task SendOutgoing()
    {
        try
        {
            await outgoing.Reader.CopyToAsync(stream).ConfigureAwait(false);
        }
        catch (Exception)
        {
            // Ignore the error, because reading from the broken stream reports it too.
        }
        finally
        {
            await outgoing.Reader.CompleteAsync().ConfigureAwait(false);
        }
    }
}
