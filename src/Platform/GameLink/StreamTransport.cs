using System.IO.Pipelines;

namespace Platform;

/// <summary>A line over a stream. What is written waits in memory until the stream takes it.</summary>
internal sealed class StreamTransport : ITransport
{
    // A writer that never waits, however slow the network is.
    private readonly Pipe outgoing = new(new PipeOptions(pauseWriterThreshold: 0));
    private readonly Stream stream;
    private readonly Task pump;

    public StreamTransport(Stream stream)
    {
        this.stream = stream;
        Input = PipeReader.Create(stream);
        pump = Pump();
    }

    public PipeReader Input { get; }

    public PipeWriter Output => outgoing.Writer;

    public async ValueTask DisposeAsync()
    {
        await outgoing.Writer.CompleteAsync().ConfigureAwait(false);
        await stream.DisposeAsync().ConfigureAwait(false);
        await pump.ConfigureAwait(false);
        await Input.CompleteAsync().ConfigureAwait(false);
    }

    private async Task Pump()
    {
        try
        {
            await outgoing.Reader.CopyToAsync(stream).ConfigureAwait(false);
        }
        catch (Exception)
        {
            // The reading side hears of a broken stream as well, and reports it.
        }
        finally
        {
            await outgoing.Reader.CompleteAsync().ConfigureAwait(false);
        }
    }
}
