using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine;
using SDL;
using static SDL.SDL3;

namespace Drawing;

/// <summary>
/// The machine's loudspeakers and microphone, for as long as the program runs. They go and come, and so does the sound server
/// behind them, which may even stop answering: nobody but a thread of its own ever waits for them.
/// </summary>
public sealed unsafe class SoundCard : IDisposable
{
    /// <summary>That of voices as well: nothing is converted on the way.</summary>
    public const int Rate = 48000;

    /// <summary>Short enough to be heard at once, long enough for a machine that has much to do.</summary>
    private const string BufferedFrames = "1200";

    private static readonly TimeSpan Watch = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan LongestEnd = TimeSpan.FromSeconds(0.2);

    private readonly AutoResetEvent news = new(false);
    private readonly float[] played = new float[2048];
    private readonly short[] heard = new short[2048];
    private Thread? thread;
    private volatile bool isOpen, isOver;

    /// <summary>An event, not a field: voices and orders to a dog begin and end on threads of their own, and none may get lost.</summary>
    private event Action<ReadOnlySpan<short>>? Ears;

    /// <summary>Asks for the next samples, left and right in turns: each adds its own to what is there.</summary>
    public event Action<Span<float>>? Playing;

    /// <summary>What the microphone hears, in one channel. It is open while anybody listens.</summary>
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

    /// <summary>Whether anybody can hear what plays now.</summary>
    public bool IsOpen => isOpen;

    /// <summary>Begins once there is a window: only then does the library that both share stand.</summary>
    public void Begin()
    {
        if (thread is not null) return;
        SilenceAlsa();
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, BufferedFrames);
        if (OperatingSystem.IsLinux()) SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "pulseaudio,pipewire,alsa"u8);
        thread = new Thread(Serve) { Name = "sound", IsBackground = true };
        thread.Start();
    }

    public void Dispose()
    {
        isOver = true;
        news.Set();
        thread?.Join(LongestEnd);
    }

    private void Serve()
    {
        var self = GCHandle.Alloc(this);
        while (!isOver)
        {
            if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
            {
                news.WaitOne(Watch);
                continue;
            }
            UseDevices(GCHandle.ToIntPtr(self));
            isOpen = false;
            // The library may still have the window's thread look at devices that are about to go.
            if (!isOver) SDL_RunOnMainThread(&Ignore, 0, true);
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        }
        self.Free();
    }

    /// <summary>
    /// Returns when a device has gone, or when there is none. The library follows the system's choice by itself, but not a sound
    /// server that has ended: that one is found only by beginning anew.
    /// </summary>
    private void UseDevices(nint self)
    {
        SDL_AudioStream* speaker = null, microphone = null;
        HashSet<SDL_AudioDeviceID> before, now = FindDevices();
        do
        {
            before = now;
            if (speaker is null) speaker = Open(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, SDL_AUDIO_F32, 2, &Play, self);
            isOpen = speaker is not null;
            // Another way to the same card would keep it from the server that comes back.
            if (isOpen) SDL_SetHint(SDL_HINT_AUDIO_DRIVER, SDL_GetCurrentAudioDriver());
            if (Ears is null)
            {
                SDL_DestroyAudioStream(microphone);
                microphone = null;
            }
            else if (microphone is null)
            {
                microphone = Open(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, SDL_AUDIO_S16, 1, &Hear, self);
            }
            news.WaitOne(Watch);
            now = FindDevices();
        }
        while (!isOver && (speaker is not null || microphone is not null) && before.IsSubsetOf(now));
        SDL_DestroyAudioStream(speaker);
        SDL_DestroyAudioStream(microphone);
    }

    private static SDL_AudioStream* Open(
        SDL_AudioDeviceID device, SDL_AudioFormat format, int channels,
        delegate* unmanaged[Cdecl]<nint, SDL_AudioStream*, int, int, void> callback, nint self)
    {
        var spec = new SDL_AudioSpec { format = format, channels = channels, freq = Rate };
        var stream = SDL_OpenAudioDeviceStream(device, &spec, callback, self);
        if (stream is not null) SDL_ResumeAudioStreamDevice(stream);
        return stream;
    }

    private static HashSet<SDL_AudioDeviceID> FindDevices()
    {
        using var speakers = SDL_GetAudioPlaybackDevices();
        using var microphones = SDL_GetAudioRecordingDevices();
        var found = new HashSet<SDL_AudioDeviceID>();
        for (var i = 0; i < speakers?.Count; i++) found.Add(speakers[i]);
        for (var i = 0; i < microphones?.Count; i++) found.Add(microphones[i]);
        return found;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Play(nint self, SDL_AudioStream* stream, int wanted, int total)
    {
        var card = (SoundCard)GCHandle.FromIntPtr(self).Target!;
        for (var left = wanted / sizeof(float); left > 0; left -= card.played.Length)
        {
            var samples = card.played.AsSpan(0, Math.Min(left, card.played.Length));
            samples.Clear();
            card.Playing?.Invoke(samples);
            SoundLimit.Soften(samples);
            fixed (float* data = samples) SDL_PutAudioStreamData(stream, (nint)data, samples.Length * sizeof(float));
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Hear(nint self, SDL_AudioStream* stream, int added, int total)
    {
        var card = (SoundCard)GCHandle.FromIntPtr(self).Target!;
        fixed (short* data = card.heard)
            while (SDL_GetAudioStreamData(stream, (nint)data, card.heard.Length * sizeof(short)) is > 0 and var count)
                card.Ears?.Invoke(card.heard.AsSpan(0, count / sizeof(short)));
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

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Ignore(nint nothing) { }
}
