using System.Runtime.InteropServices;
using Engine;

namespace Drawing;

/// <summary>
/// The computer's speakers and microphone. A separate thread opens and closes them, because a sound server can stop responding at any time.
/// </summary>
public sealed unsafe class SoundCard : ISoundCard, IDisposable
{
    private static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan ExitTimeout = TimeSpan.FromSeconds(0.2);

    private readonly AutoResetEvent news = new(false);
    private readonly Thread thread;
    private SoundBackend[] ways = Enum.GetValues<SoundBackend>();
    private volatile SoundPort? speaker;
    private SoundPort? microphone;
    private volatile bool isOver;
    private string? problemMessage;

    public SoundCard()
    {
        thread = new Thread(ManageSpeakersAndMicrophone) { Name = "sound", IsBackground = true };
        thread.Start();
    }

    /// <summary>This is an event instead of a field, because several threads can add and remove handlers at the same time.</summary>
    private event Action<ReadOnlySpan<short>>? MicrophoneHandlers;

    public event Action<Span<float>>? SamplesNeeded;

    public event Action<ReadOnlySpan<short>> MicrophoneHeard
    {
        add
        {
            MicrophoneHandlers += value;
            news.Set();
        }
        remove
        {
            MicrophoneHandlers -= value;
            news.Set();
        }
    }

    /// <summary>
    /// Returns a message if there is no sound and the player can do something about it. The message is only returned once.
    /// </summary>
    public string? TakeProblemMessage() => Interlocked.Exchange(ref problemMessage, null);

    public bool IsOpen => speaker is { IsAlive: true };

    public void Dispose()
    {
        isOver = true;
        news.Set();
        thread.Join(ExitTimeout);
    }

    private void ManageSpeakersAndMicrophone()
    {
        try
        {
            TurnOffAlsaMessages();
            while (!isOver)
            {
                speaker = OpenOrClosePort(speaker, isWanted: true, () => SoundPort.OpenSpeakers(ways, Play));
                microphone = OpenOrClosePort(microphone, MicrophoneHandlers is not null,
                    () => SoundPort.OpenMicrophone(ways, samples => MicrophoneHandlers?.Invoke(samples)));
                news.WaitOne(CheckInterval);
            }
            speaker?.Dispose();
            microphone?.Dispose();
        }
        catch (DllNotFoundException)
        {
            // Sound output needs a library that is missing. On Windows, tell the player how to install it.
            if (OperatingSystem.IsWindows()) problemMessage = "没有声音：请安装“Microsoft Visual C++ 运行库”，再打开游戏。";
        }
    }

    private SoundPort? OpenOrClosePort(SoundPort? port, bool isWanted, Func<SoundPort?> open)
    {
        if (isWanted && port is { IsAlive: true }) return port;
        port?.Dispose();
        port = isWanted ? open() : null;
        // Keep using the interface that works. Another one could block the sound card while the sound server restarts.
        if (port is not null) ways = [port.Way];
        return port;
    }

    private void Play(Span<float> samples)
    {
        SamplesNeeded?.Invoke(samples);
        SoundLimit.SoftenPeaks(samples);
    }

    /// <summary>Turns off the error messages of Linux's sound library. They would fill the terminal if there is no sound card.</summary>
    private static void TurnOffAlsaMessages()
    {
        if (!OperatingSystem.IsLinux() || !NativeLibrary.TryLoad("libasound.so.2", out var library)) return;
        if (!NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out var setHandler)) return;
        ((delegate* unmanaged<delegate* unmanaged<void>, int>)setHandler)(&Ignore);
    }

    [UnmanagedCallersOnly]
    private static void Ignore() { }
}
