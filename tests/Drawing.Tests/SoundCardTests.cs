using System.Diagnostics;
using System.Net.Sockets;
using Engine;

namespace Drawing.Tests;

[Collection("window")]
public sealed class SoundCardTests
{
    /// <summary>On a machine without sound, the game keeps looking for a sound card. The window has to work meanwhile.</summary>
    [WindowFact]
    public void A_window_lives_beside_a_search_for_sound_that_finds_none()
    {
        using var game = Process.Start(new ProcessStartInfo(Environment.ProcessPath!, [typeof(SoundRun).Assembly.Location, "3"])
        {
            Environment = { ["PULSE_SERVER"] = "unix:/none" },
        })!;
        game.WaitForExit();
        Assert.Equal(0, game.ExitCode);
    }

    [Fact]
    public void What_plays_is_heard_by_all_who_listen_and_again_when_the_sound_server_has_begun_anew()
    {
        if (!OperatingSystem.IsLinux()) return;
        using var server = new SoundServer();
        using var card = new SoundCard();
        var heard = new int[2];
        for (var i = 0; i < heard.Length; i++)
        {
            var ear = i;
            card.Playing += static samples =>
            {
                foreach (ref var sample in samples) sample += 0.25f;
            };
            card.Heard += samples => heard[ear] = samples[^1];
        }
        Listen();
        server.BeginAnew();
        Array.Clear(heard);
        Listen();

        void Listen() => Assert.True(
            SpinWait.SpinUntil(() => heard.All(sample => Math.Abs(sample - short.MaxValue / 2) < 10), TimeSpan.FromMinutes(1)),
            $"{heard[0]}");
    }

    [Fact]
    public void A_sound_server_that_never_answers_holds_up_nobody()
    {
        if (!OperatingSystem.IsLinux()) return;
        var path = Path.Combine(Path.GetTempPath(), $"{Guid.NewGuid():N}");
        using var server = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        server.Bind(new UnixDomainSocketEndPoint(path));
        server.Listen();
        Screen.SetVariable("PULSE_SERVER", $"unix:{path}", 1);
        var watch = Stopwatch.StartNew();
        using (var card = new SoundCard())
        {
            card.Heard += static _ => { };
            Thread.Sleep(200);
            Assert.False(card.IsOpen);
        }
        Assert.InRange(watch.Elapsed.TotalSeconds, 0, 10);
    }
}
