namespace Engine;

/// <summary>The colour of a written tone.</summary>
internal enum SoundWave
{
    Sine,
    Triangle,
    Square,
    Saw,
    Bell,
    Noise,
}
