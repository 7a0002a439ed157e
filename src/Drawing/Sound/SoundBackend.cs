namespace Drawing;

/// <summary>An operating system's interface for playing sound, with its number in the sound library.</summary>
internal enum SoundBackend
{
    Wasapi = 0,
    DirectSound = 1,
    CoreAudio = 3,
    PulseAudio = 7,
    Alsa = 8,
}
