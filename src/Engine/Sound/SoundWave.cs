namespace Engine;

/// <summary>The waveform of a note in a synthesised sound.</summary>
internal enum SoundWave
{
    Sine,
    Triangle,
    Square,
    Saw,
    Bell,
    Noise,
}
