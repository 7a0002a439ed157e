using System.Diagnostics;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using Engine;
using SDL;
using static SDL.SDL3;

namespace Drawing.Tests;

/// <summary>The desktop around the game changes while it runs.</summary>
[Collection("window")]
public sealed unsafe class DesktopTests
{
    [WindowFact]
    public void A_window_stays_as_the_player_left_it_while_one_world_follows_another()
    {
        using var frame = new WindowFrame();
        using (var first = new TestWindow(frame: frame))
        {
            var handle = SDL_GL_GetCurrentWindow();
            SDL_SetWindowSize(handle, 500, 300);
            SDL_SyncWindow(handle);
            first.Run().Dispose();
        }
        using var second = new TestWindow(frame: frame);
        second.Camera.Background = TestWindow.Red;
        using var picture = second.Run();
        Assert.Equal((500, 300), (picture.Width, picture.Height));
        Assert.Equal(255, picture.GetPixel(250, 150).Red);
    }

    [WindowFact]
    public void What_plays_reaches_the_loudspeaker_and_the_microphone_is_heard_by_all_who_listen()
    {
        using var window = new TestWindow();
        var (spoken, played) = (Path.GetTempFileName(), Path.GetTempFileName());
        File.WriteAllBytes(spoken, MemoryMarshal.AsBytes(Enumerable.Repeat((short)1234, SoundCard.Rate).ToArray().AsSpan()).ToArray());
        SDL_SetHint(SDL_HINT_AUDIO_DISK_INPUT_FILE, spoken);
        SDL_SetHint(SDL_HINT_AUDIO_DISK_OUTPUT_FILE, played);
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "disk", SDL_HintPriority.SDL_HINT_OVERRIDE);
        try
        {
            var heard = new int[2];
            using var card = new SoundCard();
            for (var i = 0; i < heard.Length; i++)
            {
                var ear = i;
                card.Playing += static samples =>
                {
                    for (var at = 0; at < samples.Length; at += 2) samples[at] += 0.25f;
                };
                card.Heard += samples => heard[ear] = Math.Max(heard[ear], samples[0]);
            }
            card.Begin();
            Assert.True(SpinWait.SpinUntil(() => heard.All(sample => sample == 1234) && Loudest() == (0.5f, 0), TimeSpan.FromSeconds(10)));
        }
        finally
        {
            SDL_ResetHint(SDL_HINT_AUDIO_DRIVER);
            File.Delete(spoken);
            File.Delete(played);
        }

        (float Left, float Right) Loudest()
        {
            using var file = new FileStream(played, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
            var bytes = new byte[file.Length / 8 * 8];
            file.ReadExactly(bytes);
            var samples = MemoryMarshal.Cast<byte, float>(bytes).ToArray();
            return samples.Length == 0 ? default : (samples.Where((_, i) => i % 2 == 0).Max(), samples.Where((_, i) => i % 2 == 1).Max());
        }
    }

    [WindowFact]
    public void A_sound_server_that_never_answers_holds_up_nobody()
    {
        if (!OperatingSystem.IsLinux()) return;
        using var window = new TestWindow();
        var path = Path.Combine(Path.GetTempPath(), $"{Guid.NewGuid():N}");
        using var server = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
        server.Bind(new UnixDomainSocketEndPoint(path));
        server.Listen();
        Screen.SetVariable("PULSE_SERVER", $"unix:{path}", 1);
        var watch = Stopwatch.StartNew();
        using (var card = new SoundCard())
        {
            card.Begin();
            card.Heard += static _ => { };
            Thread.Sleep(200);
            window.Run().Dispose();
        }
        Assert.InRange(watch.Elapsed.TotalSeconds, 0, 2);
    }
}
