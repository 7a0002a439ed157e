using System.Runtime.InteropServices;
using Engine;

namespace Drawing;

/// <summary>
/// The computer's speakers and microphone. A separate thread opens and closes them, because a sound server can stop responding at any time.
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

    /// <summary>
    /// This must be an event instead of a field. Otherwise, handlers could get lost when several threads add or remove them.
    /// </summary>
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

    /// <summary>
    /// Returns a message if there is no sound and the player can do something about it. The message is only returned once.
    /// </summary>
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
            // The sound output needs a library that is missing. On Windows, tell the player how to install it.
            if (OperatingSystem.IsWindows()) lack = "没有声音：请安装“Microsoft Visual C++ 运行库”，再打开游戏。";
        }
    }

    private SoundPort? Follow(SoundPort? port, bool isWanted, Func<SoundPort?> open)
    {
        if (isWanted && port is { IsAlive: true }) return port;
        port?.Dispose();
        port = isWanted ? open() : null;
        // From now on, use only the interface that has worked. Another one could block the sound card for a sound server that restarts.
        if (port is not null) ways = [port.Way];
        return port;
    }

    private void Play(Span<float> samples)
    {
        Playing?.Invoke(samples);
        SoundLimit.Soften(samples);
    }

    /// <summary>Turns off the error messages of Linux's sound library. They would fill the terminal if there is no sound card.</summary>
    private static void SilenceAlsa()
    {
        if (!OperatingSystem.IsLinux() || !NativeLibrary.TryLoad("libasound.so.2", out var library)) return;
        if (!NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out var setHandler)) return;
        ((delegate* unmanaged<delegate* unmanaged<void>, int>)setHandler)(&Ignore);
    }

    [UnmanagedCallersOnly]
    private static void Ignore() { }
}
