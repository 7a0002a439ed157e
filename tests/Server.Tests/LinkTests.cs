/*
 * Tests GameLink, the client's side of a connection, against servers that live in memory. Connect
 * creates the link, records its state changes and failures in the events list, and delivers the
 * first messages; the tests add their own entries from callbacks and then compare the whole list,
 * so the order counts. ScriptedServer writes frames straight into the connection, and the link
 * usually handles them only when DeliverMessages is called. Time is simulated and advances only
 * when a test says so.
 */
using System.IO.Pipelines;
using DefProto;
using Google.Protobuf;
using Microsoft.Extensions.Time.Testing;
using Platform;

namespace Server.Tests;

public class LinkTests
{
    private readonly FakeTimeProvider time = new();
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so the list starts empty.
    /// </summary>
    private readonly List<string> events = [];

    [Fact]
    public void Messages_arrive_in_order_and_waiting_requests_fail_when_the_connection_is_lost()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        // Replies are matched by number, and requests are numbered from 1 in the order of sending.
        // The first one gets a reply, the second a damaged one, and the third none before the
        // connection closes.
        link.Request<SCPing>("ping", new CSPing(), reply => events.Add($"reply {reply.ServerCurTime}"), (code, _) => events.Add(code));
        link.Request<SCPing>("ping", new CSPing(), _ => events.Add("never"), (code, _) => events.Add(code));
        link.Request<SCPing>("ping", new CSPing(), _ => events.Add("never"), (code, _) => events.Add(code));
        link.SetHandler<SCPing>("news", _ => events.Add("forgotten"));
        // This handler replaces the previous one for the same route, so "forgotten" must not
        // appear.
        link.SetHandler<SCPing>("news", push => events.Add($"push {push.ServerCurTime}"));
        server.SendPush("news", new SCPing { ServerCurTime = 1 });
        server.SendReply(1, new SCPing { ServerCurTime = 2 });
        // The byte 0xff announces a further byte that doesn't follow, so the reply can't be
        // parsed.
        server.SendReply(2, [0xff]);
        server.SendPush("bad", new SCPing());
        server.SendPush("news", new SCPing { ServerCurTime = 3 });
        server.CloseConnection();
        Assert.Equal(["Connected"], events);

        // The handler is set after the push was sent but before it is delivered, which is early
        // enough. Its exception is reported as a failure and must not keep "push 3" from arriving.
        link.SetHandler<SCPing>("bad", _ => throw new InvalidOperationException("oops"));
        link.DeliverMessages();
        Assert.Equal(["Connected", "push 1", "reply 2", "malformed", "oops", "push 3", "disconnected", "Disconnected"], events);

        link.Request<SCPing>("ping", new CSPing(), null, (code, _) => events.Add(code));
        link.DeliverMessages();
        Assert.Equal("not-connected", events[^1]);
    }

    /// <summary>Each delivery handles only some of the waiting messages, so that a flood of them can't freeze the game.</summary>
    [Fact]
    public void Flood_of_messages_is_delivered_a_few_at_a_time()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        var (large, small) = (0, 0);
        // Sounds with content count as large, empty ones as small.
        link.SetHandler<VoiceSound>("news", push => _ = push.Sound.Length > 0 ? large++ : small++);
        for (var i = 0; i < 5000; i++) server.SendPush("news", new VoiceSound());
        link.DeliverMessages();
        Assert.InRange(small, 1, 4999);
        while (small < 5000) link.DeliverMessages();

        // 10 << 20 is 10,485,760 bytes, so these eight messages make about 80 MB. One delivery has
        // to make progress, but must not handle all eight.
        var sound = new VoiceSound { Sound = ByteString.CopyFrom(new byte[10 << 20]) };
        for (var i = 0; i < 8; i++) server.SendPush("news", sound);
        link.DeliverMessages();
        Assert.InRange(large, 1, 7);
        // Later deliveries must bring the remaining messages. The test keeps trying for up to a
        // minute, as they needn't be ready immediately.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            link.DeliverMessages();
            return large == 8;
        }, TimeSpan.FromMinutes(1)));
    }

    [Fact]
    public void Overlong_list_in_a_message_is_shortened()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        link.SetHandler<SCFacilityStatePush>("state", push =>
        {
            events.Add($"{push.PopUpBuckets[2].KnifeInHole.Count} knives");
            events.Add($"{push.Chessboards[1].Pieces.Count} pieces");
        });
        // 300 entries fit into both limits and arrive complete. Of 300,000, the list keeps 10,000
        // and the board 400. Both are nested inside map entries, so shortening has to reach deeper
        // than the top level of the message.
        foreach (var count in new[] { 300, 300_000 })
        {
            var (board, bucket) = (new ChessboardState(), new PopUpBucketState());
            for (var i = 0; i < count; i++) board.Pieces[i] = new ChessboardState.Types.Piece();
            bucket.KnifeInHole.Add(new int[count]);
            server.SendPush("state", new SCFacilityStatePush { Chessboards = { [1] = board }, PopUpBuckets = { [2] = bucket } });
        }
        link.DeliverMessages();
        Assert.Equal(["Connected", "300 knives", "300 pieces", "10000 knives", "400 pieces"], events);
    }

    [Fact]
    public void Urgent_message_is_handled_without_waiting_for_the_next_delivery()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        link.SetUrgentHandler<SCPing>("sound", push => events.Add($"sound {push.ServerCurTime}"));
        link.SetUrgentHandler<SCPing>("bad", _ => throw new InvalidOperationException("oops"));
        link.SetHandler<SCPing>("news", _ => events.Add("news"));
        server.SendPush("news", new SCPing());
        server.SendPush("bad", new SCPing());
        server.SendPush("sound", new SCPing { ServerCurTime = 1 });
        // The sound was sent last, but is handled while "news" is still waiting. The exception of
        // the other urgent handler doesn't reach the sender; it is reported with the next
        // delivery.
        Assert.Equal(["Connected", "sound 1"], events);
        link.DeliverMessages();
        Assert.Equal(["Connected", "sound 1", "news", "oops"], events);
        // Removes urgent handlers too, so the next sound adds no event.
        link.RemoveHandlers();
        server.SendPush("sound", new SCPing());
        Assert.Equal(4, events.Count);
    }

    [Fact]
    public void Outdated_sound_is_not_sent_after_a_network_failure()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        // A sound is still sent after 2 seconds of silence but dropped after 20, and sent again
        // once the silence is over. Steps aren't momentary, so they are sent in all three cases.
        foreach (var silence in new[] { 2, 20, 0 })
        {
            server.ReportedSilence = TimeSpan.FromSeconds(silence);
            link.Notify($"sound after {silence} s", new VoiceSound(), isMomentary: true);
            link.Notify($"step after {silence} s", new CSPlayerUpdate());
        }
        Assert.Equal(
            ["sound after 2 s", "step after 2 s", "step after 20 s", "sound after 0 s", "step after 0 s"], server.TakeReceivedRoutes());
    }

    [Fact]
    public void Connection_attempt_fails_after_half_a_minute()
    {
        var link = Connect(new SilentServer());
        // Nothing may happen after 29 seconds; after 31 the attempt must have failed.
        time.Advance(TimeSpan.FromSeconds(29));
        link.DeliverMessages();
        Assert.Empty(events);
        time.Advance(TimeSpan.FromSeconds(2));
        link.DeliverMessages();
        Assert.Equal(["Timeout"], events);
    }

    [Fact]
    public void Connection_counts_as_lost_when_the_server_does_not_answer_a_request()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        // Without a waiting request, 100 quiet seconds are no reason to give up the connection.
        AdvanceTime(100);
        link.Request<SCPing>("ping", new CSPing(), null, (code, _) => events.Add(code));
        AdvanceTime(35);
        // At the next check the request is 75 seconds old and this push 40, and the link must
        // still be connected. Six seconds later, at 81 and 46, it counts as lost.
        server.SendPush("news", new SCPing());
        AdvanceTime(40);
        Assert.Equal(["Connected"], events);
        AdvanceTime(6);
        Assert.Equal(["Connected", "disconnected", "Timeout"], events);

        void AdvanceTime(int seconds)
        {
            time.Advance(TimeSpan.FromSeconds(seconds));
            link.DeliverMessages();
        }
    }

    private GameLink Connect(IConnector server)
    {
        // Without a synchronization context, continuations aren't posted back to the test
        // runner's, where they might wait for the test itself. The tests look at the results right
        // after sending.
        SynchronizationContext.SetSynchronizationContext(null);
        var link = new GameLink(server, time);
        // The events are connected before the link is, so that the first change of state is
        // recorded as well.
        link.StateChanged += state => events.Add(state.ToString());
        link.Failed += failure => events.Add(failure.Message);
        link.Connect("test", 0);
        link.DeliverMessages();
        return link;
    }

    private sealed class SilentServer : IConnector
    {
        /// <summary>
        /// The returned task never completes on its own. It ends only when the link cancels the
        /// attempt.
        /// </summary>
        public Task<ITransport> Open(string host, int port, CancellationToken cancel)
        {
            var never = new TaskCompletionSource<ITransport>();
            cancel.Register(() => never.TrySetCanceled(cancel));
            return never.Task;
        }
    }

    /// <summary>A server that sends only what the test tells it to send.</summary>
    private sealed class ScriptedServer : IConnector
    {
        private readonly MemoryConnector connector;
        /// <summary>
        /// Both ends are set when the link opens the connection, so messages can be sent only after
        /// Connect.
        /// </summary>
        private PipeReader input = null!;
        private PipeWriter output = null!;

        public ScriptedServer() => connector = new MemoryConnector(line => (input, output) = (line.Input, line.Output));

        /// <summary>The time since the client last received data, as reported by its connection.</summary>
        public TimeSpan ReportedSilence { get; set; }

        public async Task<ITransport> Open(string host, int port, CancellationToken cancel) =>
            new ClientTransport(this, await connector.Open(host, port, cancel));

        /// <summary>Returns the routes of all messages that the client has sent since the last call.</summary>
        public List<string> TakeReceivedRoutes()
        {
            var routes = new List<string>();
            if (!input.TryRead(out var read)) return routes;
            var buffer = read.Buffer;
            while (FrameCodec.TryRead(ref buffer, 1000, out var frame)) routes.Add(frame.Route);
            // Only complete frames are consumed. The start of an unfinished one stays in the pipe
            // for the next call.
            input.AdvanceTo(buffer.Start);
            return routes;
        }

        public void SendPush(string route, IMessage message) =>
            SendFrame(new Frame { Kind = Frame.Types.Kind.Push, Route = route, Body = message.ToByteString() });

        public void SendReply(uint requestId, SCPing message) => SendReply(requestId, message.ToByteArray());

        /// <summary>
        /// Takes raw bytes, so that a test can also send a body that isn't a valid message.
        /// </summary>
        public void SendReply(uint requestId, byte[] body) =>
            SendFrame(new Frame { Kind = Frame.Types.Kind.Reply, Id = requestId, Body = ByteString.CopyFrom(body) });

        public void CloseConnection() => output.Complete();

        private void SendFrame(Frame frame)
        {
            FrameCodec.Write(output, frame);
            // The flush isn't awaited, so a test can queue more data than the pipe accepts at once
            // without blocking itself.
            _ = output.FlushAsync();
        }

        /// <summary>
        /// Passes everything on to the connection in memory except the silence, which the test
        /// chooses through ReportedSilence.
        /// </summary>
        private sealed class ClientTransport(ScriptedServer server, ITransport line) : ITransport
        {
            public PipeReader Input => line.Input;

            public PipeWriter Output => line.Output;

            public TimeSpan Silence => server.ReportedSilence;

            public ValueTask DisposeAsync() => line.DisposeAsync();
        }
    }
}
