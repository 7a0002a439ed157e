using System.Buffers;
using System.IO.Pipelines;
using DefProto;
using Google.Protobuf;

namespace Server;

/// <summary>One client's line. Whatever arrives on it, the others are served on.</summary>
public sealed class Connection
{
    private const int LongestFrame = 256 << 10;
    private const long MostUnsent = 8 << 20;

    private readonly ParkServer server;
    private readonly IDuplexPipe line;
    private readonly List<byte[]> held = [];
    private readonly Allowance allowance;
    private bool isHandling;
    private bool isFlushing;
    private long unsent;

    internal Connection(ParkServer server, IDuplexPipe line)
    {
        this.server = server;
        this.line = line;
        allowance = new Allowance(server.Clock);
        LastHeard = server.Clock.Now;
    }

    /// <summary>Who has logged in on this line.</summary>
    public Player? Player { get; internal set; }

    /// <summary>The other end has been cut off; nothing more is sent.</summary>
    public bool IsClosed { get; private set; }

    internal DateTimeOffset LastHeard { get; private set; }

    /// <summary>Pushes a message. While one of this client's requests is handled, it waits until the reply is out.</summary>
    public void Push(string route, IMessage message) => Send(PushBytes(route, message));

    /// <summary>Sends a push that was written once for many.</summary>
    public void Send(byte[] frame)
    {
        if (isHandling) held.Add(frame);
        else Write(frame);
    }

    public void Close()
    {
        if (IsClosed) return;
        IsClosed = true;
        line.Input.CancelPendingRead();
        line.Output.Complete();
    }

    internal static byte[] PushBytes(string route, IMessage message) =>
        FrameCodec.ToBytes(new Frame { Kind = Frame.Types.Kind.Push, Route = route, Body = message.ToByteString() });

    /// <summary>Serves the client until its line ends.</summary>
    internal async Task Serve()
    {
        try
        {
            while (!IsClosed)
            {
                var result = await line.Input.ReadAsync().ConfigureAwait(false);
                var buffer = result.Buffer;
                lock (server.Gate)
                {
                    while (!IsClosed && FrameCodec.TryRead(ref buffer, LongestFrame, out var frame)) Take(frame);
                }
                line.Input.AdvanceTo(buffer.Start, buffer.End);
                if (result.IsCompleted || result.IsCanceled) return;
            }
        }
        catch (Exception failure) when (failure is IOException or OperationCanceledException or InvalidOperationException or ObjectDisposedException)
        {
            // Torn lines and bytes that are no frames end this client alone.
        }
        finally
        {
            lock (server.Gate)
            {
                Close();
                server.Forget(this);
            }
            await line.Input.CompleteAsync().ConfigureAwait(false);
        }
    }

    private void Take(Frame frame)
    {
        LastHeard = server.Clock.Now;
        if (!allowance.Take())
        {
            Close();
            return;
        }
        isHandling = true;
        var refusal = server.Handle(this, frame, out var reply);
        isHandling = false;
        if (frame.Kind == Frame.Types.Kind.Request)
        {
            Write(FrameCodec.ToBytes(refusal is null
                ? new Frame { Kind = Frame.Types.Kind.Reply, Id = frame.Id, Body = reply ?? ByteString.Empty }
                : new Frame { Kind = Frame.Types.Kind.Error, Id = frame.Id, ErrorCode = refusal.Code, ErrorMessage = refusal.Message }));
        }
        foreach (var push in held) Write(push);
        held.Clear();
    }

    private void Write(byte[] frame)
    {
        if (IsClosed) return;
        line.Output.Write(frame);
        unsent += frame.Length;
        if (unsent > MostUnsent)
        {
            // A client that does not read must not fill the server's memory.
            Close();
            return;
        }
        if (!isFlushing) Flush();
    }

    private void Flush()
    {
        var flush = line.Output.FlushAsync();
        if (flush.IsCompleted)
        {
            unsent = 0;
            return;
        }
        isFlushing = true;
        _ = Wait(flush);
    }

    private async Task Wait(ValueTask<FlushResult> flush)
    {
        try
        {
            await flush.ConfigureAwait(false);
        }
        catch (Exception failure) when (failure is IOException or InvalidOperationException or OperationCanceledException)
        {
            // The reading side ends the connection.
        }
        lock (server.Gate)
        {
            isFlushing = false;
            unsent = 0;
            if (!IsClosed) Flush();
        }
    }
}
