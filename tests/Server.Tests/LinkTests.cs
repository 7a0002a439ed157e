using System.IO.Pipelines;
using DefProto;
using Google.Protobuf;
using Microsoft.Extensions.Time.Testing;
using Platform;

namespace Server.Tests;

public class LinkTests
{
    private readonly FakeTimeProvider time = new();
    private readonly List<string> heard = [];

    [Fact]
    public void All_is_delivered_in_order_and_a_drop_answers_whoever_waits()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        link.Request<SCPing>("ping", new CSPing(), reply => heard.Add($"reply {reply.ServerCurTime}"), (code, _) => heard.Add(code));
        link.Request<SCPing>("ping", new CSPing(), _ => heard.Add("never"), (code, _) => heard.Add(code));
        link.Request<SCPing>("ping", new CSPing(), _ => heard.Add("never"), (code, _) => heard.Add(code));
        link.On<SCPing>("news", _ => heard.Add("forgotten"));
        link.On<SCPing>("news", push => heard.Add($"push {push.ServerCurTime}"));
        server.Push("news", new SCPing { ServerCurTime = 1 });
        server.Reply(1, new SCPing { ServerCurTime = 2 });
        server.Reply(2, [0xff]);
        server.Push("bad", new SCPing());
        server.Push("news", new SCPing { ServerCurTime = 3 });
        server.HangUp();
        Assert.Equal(["Connected"], heard);

        link.On<SCPing>("bad", _ => throw new InvalidOperationException("oops"));
        link.Deliver();
        Assert.Equal(["Connected", "push 1", "reply 2", "malformed", "oops", "push 3", "disconnected", "Disconnected"], heard);

        link.Request<SCPing>("ping", new CSPing(), null, (code, _) => heard.Add(code));
        link.Deliver();
        Assert.Equal("not-connected", heard[^1]);
    }

    /// <summary>
    /// Each delivery handles only some of the waiting messages. Otherwise, a flood of messages would take up all time and memory.
    /// </summary>
    [Fact]
    public void A_flood_is_delivered_bit_by_bit()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        var (large, small) = (0, 0);
        link.On<VoiceSound>("news", push => _ = push.Sound.Length > 0 ? large++ : small++);
        for (var i = 0; i < 5000; i++) server.Push("news", new VoiceSound());
        link.Deliver();
        Assert.InRange(small, 1, 4999);
        while (small < 5000) link.Deliver();

        var sound = new VoiceSound { Sound = ByteString.CopyFrom(new byte[10 << 20]) };
        for (var i = 0; i < 8; i++) server.Push("news", sound);
        link.Deliver();
        Assert.InRange(large, 1, 7);
        Assert.True(SpinWait.SpinUntil(() =>
        {
            link.Deliver();
            return large == 8;
        }, TimeSpan.FromMinutes(1)));
    }

    [Fact]
    public void A_list_without_end_is_cut_wherever_it_stands()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        link.On<SCFacilityStatePush>("state", push =>
        {
            heard.Add($"{push.PopUpBuckets[2].KnifeInHole.Count} knives");
            heard.Add($"{push.Chessboards[1].Pieces.Count} pieces");
        });
        foreach (var count in new[] { 300, 300_000 })
        {
            var (board, bucket) = (new ChessboardState(), new PopUpBucketState());
            for (var i = 0; i < count; i++) board.Pieces[i] = new ChessboardState.Types.Piece();
            bucket.KnifeInHole.Add(new int[count]);
            server.Push("state", new SCFacilityStatePush { Chessboards = { [1] = board }, PopUpBuckets = { [2] = bucket } });
        }
        link.Deliver();
        Assert.Equal(["Connected", "300 knives", "300 pieces", "10000 knives", "400 pieces"], heard);
    }

    [Fact]
    public void What_is_urgent_does_not_wait_for_a_delivery()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        link.OnAtOnce<SCPing>("sound", push => heard.Add($"sound {push.ServerCurTime}"));
        link.OnAtOnce<SCPing>("bad", _ => throw new InvalidOperationException("oops"));
        link.On<SCPing>("news", _ => heard.Add("news"));
        server.Push("news", new SCPing());
        server.Push("bad", new SCPing());
        server.Push("sound", new SCPing { ServerCurTime = 1 });
        Assert.Equal(["Connected", "sound 1"], heard);
        link.Deliver();
        Assert.Equal(["Connected", "sound 1", "news", "oops"], heard);
        link.ForgetRoutes();
        server.Push("sound", new SCPing());
        Assert.Equal(4, heard.Count);
    }

    [Fact]
    public void Nothing_momentary_is_kept_while_the_network_is_gone()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        foreach (var silence in new[] { 2, 20, 0 })
        {
            server.Silence = TimeSpan.FromSeconds(silence);
            link.Notify($"sound after {silence} s", new VoiceSound(), isMomentary: true);
            link.Notify($"step after {silence} s", new CSPlayerUpdate());
        }
        Assert.Equal(
            ["sound after 2 s", "step after 2 s", "step after 20 s", "sound after 0 s", "step after 0 s"], server.Heard());
    }

    [Fact]
    public void Connecting_ends_after_half_a_minute()
    {
        var link = Connect(new SilentServer());
        time.Advance(TimeSpan.FromSeconds(29));
        link.Deliver();
        Assert.Empty(heard);
        time.Advance(TimeSpan.FromSeconds(2));
        link.Deliver();
        Assert.Equal(["Timeout"], heard);
    }

    [Fact]
    public void A_line_that_brings_nothing_while_an_answer_is_due_has_ended()
    {
        var server = new ScriptedServer();
        var link = Connect(server);
        Pass(100);
        link.Request<SCPing>("ping", new CSPing(), null, (code, _) => heard.Add(code));
        Pass(35);
        server.Push("news", new SCPing());
        Pass(40);
        Assert.Equal(["Connected"], heard);
        Pass(6);
        Assert.Equal(["Connected", "disconnected", "Timeout"], heard);

        void Pass(int seconds)
        {
            time.Advance(TimeSpan.FromSeconds(seconds));
            link.Deliver();
        }
    }

    private GameLink Connect(IConnector server)
    {
        SynchronizationContext.SetSynchronizationContext(null);
        var link = new GameLink(server, time);
        link.StateChanged += state => heard.Add(state.ToString());
        link.Failed += failure => heard.Add(failure.Message);
        link.Connect("test", 0);
        link.Deliver();
        return link;
    }

    private sealed class SilentServer : IConnector
    {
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
        private readonly MemoryConnector lines;
        private PipeReader input = null!;
        private PipeWriter output = null!;

        public ScriptedServer() => lines = new MemoryConnector(line => (input, output) = (line.Input, line.Output));

        /// <summary>How long the client's connection pretends to have received nothing.</summary>
        public TimeSpan Silence { get; set; }

        public async Task<ITransport> Open(string host, int port, CancellationToken cancel) =>
            new End(this, await lines.Open(host, port, cancel));

        /// <summary>Returns the routes of all messages that the client has sent since the last call.</summary>
        public List<string> Heard()
        {
            var routes = new List<string>();
            if (!input.TryRead(out var read)) return routes;
            var buffer = read.Buffer;
            while (FrameCodec.TryRead(ref buffer, 1000, out var frame)) routes.Add(frame.Route);
            input.AdvanceTo(buffer.Start);
            return routes;
        }

        public void Push(string route, IMessage message) =>
            Send(new Frame { Kind = Frame.Types.Kind.Push, Route = route, Body = message.ToByteString() });

        public void Reply(uint id, SCPing message) => Reply(id, message.ToByteArray());

        public void Reply(uint id, byte[] body) =>
            Send(new Frame { Kind = Frame.Types.Kind.Reply, Id = id, Body = ByteString.CopyFrom(body) });

        public void HangUp() => output.Complete();

        private void Send(Frame frame)
        {
            FrameCodec.Write(output, frame);
            _ = output.FlushAsync();
        }

        private sealed class End(ScriptedServer server, ITransport line) : ITransport
        {
            public PipeReader Input => line.Input;

            public PipeWriter Output => line.Output;

            public TimeSpan Silence => server.Silence;

            public ValueTask DisposeAsync() => line.DisposeAsync();
        }
    }
}
