using System.Runtime.InteropServices;
using Platform;
using SDL;
using static SDL.SDL3;

namespace App;

/// <summary>The machine's microphone and loudspeaker, as far as it has them.</summary>
internal sealed unsafe class VoiceDevice : IVoiceDevice
{
    private const int FrameBytes = IVoiceDevice.FrameLength * sizeof(short);

    /// <summary>Who falls so far behind is heard from now on again.</summary>
    private const int MostWaiting = FrameBytes * 15;

    private readonly SDL_AudioSpec spec = new() { format = SDL_AUDIO_S16, channels = 1, freq = IVoiceDevice.Rate };
    private readonly SDL_AudioDeviceID speaker;
    private readonly Dictionary<long, nint> voices = [];
    private SDL_AudioStream* microphone;

    private VoiceDevice() => speaker = SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, null);

    /// <summary>The device, or none on a machine without sound.</summary>
    public static VoiceDevice? Open()
    {
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);
        return SDL_Init(SDL_InitFlags.SDL_INIT_AUDIO) ? new VoiceDevice() : null;
    }

    public void Capture(bool on)
    {
        if (on == (microphone is not null)) return;
        if (!on)
        {
            SDL_DestroyAudioStream(microphone);
            microphone = null;
            return;
        }
        fixed (SDL_AudioSpec* wanted = &spec) microphone = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, wanted, null, 0);
        if (microphone is not null) SDL_ResumeAudioStreamDevice(microphone);
    }

    public bool TryRead(short[] frame)
    {
        if (microphone is null || SDL_GetAudioStreamAvailable(microphone) < FrameBytes) return false;
        fixed (short* samples = frame) return SDL_GetAudioStreamData(microphone, (nint)samples, FrameBytes) == FrameBytes;
    }

    public void Play(long speaker, ReadOnlySpan<short> frame)
    {
        if (this.speaker == 0 || frame.IsEmpty) return;
        ref var known = ref CollectionsMarshal.GetValueRefOrAddDefault(voices, speaker, out _);
        if (known == 0)
        {
            fixed (SDL_AudioSpec* given = &spec) known = (nint)SDL_CreateAudioStream(given, null);
            SDL_BindAudioStream(this.speaker, (SDL_AudioStream*)known);
        }
        var voice = (SDL_AudioStream*)known;
        if (SDL_GetAudioStreamQueued(voice) > MostWaiting) SDL_ClearAudioStream(voice);
        fixed (short* samples = frame) SDL_PutAudioStreamData(voice, (nint)samples, frame.Length * sizeof(short));
    }
}
