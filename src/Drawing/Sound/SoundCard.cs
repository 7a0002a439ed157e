using System.Runtime.InteropServices;
using Engine;

namespace Drawing;

/// <summary>
/// The machine's loudspeakers and microphone, for as long as the program runs. They go and come, and so does the sound server
/// behind them, which may even stop answering: nobody but a thread of its own ever waits for them.
/// </summary>
public sealed unsafe class SoundCard : ISoundCard, IDisposable
{
    private static readonly TimeSpan Watch = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan LongestEnd = TimeSpan.FromSeconds(0.2);

    private readonly AutoResetEvent news = new(false);
    private readonly Thread thread;
    private SoundBackend[] ways = Enum.GetValues<SoundBackend>();
    private volatile SoundPort? speaker;
    private SoundPort? microphone;
    private volatile bool isOver;
    private string? lack;

    public SoundCard()
    {
        thread = new Thread(Serve) { Name = "sound", IsBackground = true };
        thread.Start();
    }

    /// <summary>An event, not a field: voices and orders to a dog begin and end on threads of their own, and none may get lost.</summary>
    private event Action<ReadOnlySpan<short>>? Ears;

    public event Action<Span<float>>? Playing;

    public event Action<ReadOnlySpan<short>> Heard
    {
        add
        {
            Ears += value;
            news.Set();
        }
        remove
        {
            Ears -= value;
            news.Set();
        }
    }

    /// <summary>Why there is no sound and never will be, for the player to read once; none where nobody can help it.</summary>
    public string? TakeLack() => Interlocked.Exchange(ref lack, null);

    public bool IsOpen => speaker is { IsAlive: true };

    public void Dispose()
    {
        isOver = true;
        news.Set();
        thread.Join(LongestEnd);
    }

    private void Serve()
    {
        try
        {
            SilenceAlsa();
            while (!isOver)
            {
                speaker = Follow(speaker, isWanted: true, () => SoundPort.ToSpeaker(ways, Play));
                microphone = Follow(microphone, Ears is not null, () => SoundPort.FromMicrophone(ways, samples => Ears?.Invoke(samples)));
                news.WaitOne(Watch);
            }
            speaker?.Dispose();
            microphone?.Dispose();
        }
        catch (DllNotFoundException)
        {
            // An old system may lack what the sound library needs. There the game is silent. A new Windows lacks it until it is installed.
            if (OperatingSystem.IsWindows()) lack = "没有声音：请安装“Microsoft Visual C++ 运行库”，再打开游戏。";
        }
    }

    private SoundPort? Follow(SoundPort? port, bool isWanted, Func<SoundPort?> open)
    {
        if (isWanted && port is { IsAlive: true }) return port;
        port?.Dispose();
        port = isWanted ? open() : null;
        // Another way to the same card would keep it from the server that comes back.
        if (port is not null) ways = [port.Way];
        return port;
    }

    private void Play(Span<float> samples)
    {
        Playing?.Invoke(samples);
        SoundLimit.Soften(samples);
    }

    /// <summary>Where there is no sound card, Linux's sound library would fill the terminal with complaints.</summary>
    private static void SilenceAlsa()
    {
        if (!OperatingSystem.IsLinux() || !NativeLibrary.TryLoad("libasound.so.2", out var library)) return;
        if (!NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out var setHandler)) return;
        ((delegate* unmanaged<delegate* unmanaged<void>, int>)setHandler)(&Ignore);
    }

    [UnmanagedCallersOnly]
    private static void Ignore() { }
}
