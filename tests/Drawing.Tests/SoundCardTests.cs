/*
 * Checks how the game's sound copes with a missing, restarted or silent sound server. The first
 * test runs a program in its own process and judges it by the exit code. The other two create a
 * SoundCard in this process, on Linux only, after pointing PULSE_SERVER at a server of their own,
 * so the order of these steps matters.
 */
using System.Diagnostics;
using System.Net.Sockets;
using Engine;

namespace Drawing.Tests;

[Collection("window")]
public sealed class SoundCardTests
{
    /// <summary>On a machine without sound, the game keeps looking for a sound card.</summary>
    [WindowFact]
    public void Window_keeps_working_while_the_game_looks_for_a_sound_card()
    {
        using var game = Process.Start(new ProcessStartInfo(Environment.ProcessPath!, [typeof(MicrophoneProgram).Assembly.Location, "3"])
        {
            Environment = { ["PULSE_SERVER"] = "unix:/none" },
        })!;
        game.WaitForExit();
        Assert.Equal(0, game.ExitCode);
    }

    [Fact]
    public void Game_plays_and_records_sound_again_after_the_sound_server_restarts()
    {
        if (!OperatingSystem.IsLinux()) return;
        using var server = new SoundServer();
        using var card = new SoundCard();
        var heard = new int[2];
        for (var i = 0; i < heard.Length; i++)
        {
            // The handlers run when the loop has moved on, so each needs its own copy of the
            // index.
            var listener = i;
            card.SamplesNeeded += static samples =>
            {
                foreach (ref var sample in samples) sample += 0.25f;
            };
            card.MicrophoneHeard += samples => heard[listener] = samples[^1];
        }
        AssertHeard();
        server.Restart();
        // Without this, the values heard before the restart would pass the second check at once.
        Array.Clear(heard);
        AssertHeard();

        // Two handlers add 0.25 each, and 0.5 of full scale is about 16383 as a 16-bit sample. If
        // one handler were lost, about 8192 would arrive.
        void AssertHeard() => Assert.True(
            SpinWait.SpinUntil(() => heard.All(sample => Math.Abs(sample - short.MaxValue / 2) < 10), TimeSpan.FromMinutes(1)),
            $"{heard[0]}");
    }

    [Fact]
    public void Game_does_not_wait_for_a_sound_server_that_never_answers()
    {
        if (!OperatingSystem.IsLinux()) return;
        var path = Path.Combine(Path.GetTempPath(), $"{Guid.NewGuid():N}");
        // Clients can connect to this listening socket, but nothing accepts or answers them.
        using var server = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        server.Bind(new UnixDomainSocketEndPoint(path));
        server.Listen();
        Screen.SetProcessVariable("PULSE_SERVER", $"unix:{path}", 1);
        var watch = Stopwatch.StartNew();
        using (var card = new SoundCard())
        {
            card.MicrophoneHeard += static _ => { };
            Thread.Sleep(200);
            Assert.False(card.IsOpen);
        }
        // The time includes disposing of the card, which mustn't hang either.
        Assert.InRange(watch.Elapsed.TotalSeconds, 0, 10);
    }
}
