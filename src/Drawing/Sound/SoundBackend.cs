namespace Drawing;

/// <summary>A way to a sound card, by the sound library's number. Each system knows its own.</summary>
internal enum SoundBackend
{
    Wasapi = 0,
    DirectSound = 1,
    CoreAudio = 3,
    PulseAudio = 7,
    Alsa = 8,
}
