/*
 * Records the microphone in frames and plays samples through SDL, with one stream per speaker on a
 * shared output device. Capture opens or closes the recording stream and TryRead drains it, both
 * under one lock. Play and Waiting use the table of voices under another, so recording and
 * playback don't hold each other up.
 */
using Platform;
using SDL;
using static SDL.SDL3;

namespace App;

/// <summary>The machine's microphone and loudspeaker, as far as it has them. They open when they are first used.</summary>
internal sealed unsafe class VoiceDevice : IVoiceDevice
{
    private const int FrameBytes = IVoiceDevice.FrameLength * sizeof(short);

    private readonly SDL_AudioSpec spec = new() { format = SDL_AUDIO_S16, channels = 1, freq = IVoiceDevice.Rate };
    /// <summary>
    /// An id of 0 means that no device was opened. Lazy keeps that result too, so Play then drops
    /// its samples without another attempt.
    /// </summary>
    private readonly Lazy<SDL_AudioDeviceID> speaker = new(
        () => IsThere() ? SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, null) : 0);
    private readonly Dictionary<long, nint> voices = [];
    private readonly Lock capturing = new();
    private readonly Lock playing = new();
    private SDL_AudioStream* microphone;

    /// <summary>The device, or none on a machine without sound.</summary>
    public static VoiceDevice? Open() => IsThere() ? new VoiceDevice() : null;

    public void Capture(bool on)
    {
        lock (capturing)
        {
            if (on == (microphone is not null)) return;
            if (!on)
            {
                SDL_DestroyAudioStream(microphone);
                microphone = null;
                return;
            }
            if (!IsThere()) return;
            fixed (SDL_AudioSpec* wanted = &spec)
                microphone = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, wanted, null, 0);
            // SDL opens such a stream paused, so without this no samples would arrive.
            if (microphone is not null) SDL_ResumeAudioStreamDevice(microphone);
        }
    }

    /// <summary>
    /// Takes a whole frame or nothing: a shorter remainder stays queued for the next call. The
    /// array must hold at least FrameLength samples, because SDL writes FrameBytes through a bare
    /// pointer.
    /// </summary>
    public bool TryRead(short[] frame)
    {
        lock (capturing)
        {
            if (microphone is null || SDL_GetAudioStreamAvailable(microphone) < FrameBytes) return false;
            fixed (short* samples = frame) return SDL_GetAudioStreamData(microphone, (nint)samples, FrameBytes) == FrameBytes;
        }
    }

    public void Play(long speaker, ReadOnlySpan<short> samples)
    {
        if (samples.IsEmpty || this.speaker.Value == 0) return;
        lock (playing)
        {
            if (!voices.TryGetValue(speaker, out var voice)) voices[speaker] = voice = OpenVoice();
            fixed (short* data = samples) SDL_PutAudioStreamData((SDL_AudioStream*)voice, (nint)data, samples.Length * sizeof(short));
        }
    }

    public int Waiting(long speaker)
    {
        lock (playing)
            return voices.TryGetValue(speaker, out var voice) ? SDL_GetAudioStreamQueued((SDL_AudioStream*)voice) / sizeof(short) : 0;
    }

    private static bool IsThere()
    {
        // The hint must be set before SDL_Init. It keeps SDL from taking over the process's
        // interrupt and termination signals.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);
        return SDL_Init(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    /// <summary>A stream for a new speaker, in place of those that have fallen silent.</summary>
    private nint OpenVoice()
    {
        // A Dictionary allows removal during this loop, but not adding; Play adds the new stream
        // after the return. The caller holds the playing lock.
        foreach (var (silent, voice) in voices)
        {
            if (SDL_GetAudioStreamQueued((SDL_AudioStream*)voice) > 0) continue;
            SDL_DestroyAudioStream((SDL_AudioStream*)voice);
            voices.Remove(silent);
        }
        SDL_AudioStream* made;
        // The output format is left out, because binding sets it to the device's.
        fixed (SDL_AudioSpec* given = &spec) made = SDL_CreateAudioStream(given, null);
        SDL_BindAudioStream(speaker.Value, made);
        return (nint)made;
    }
}
