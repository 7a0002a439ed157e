namespace Engine;

/// <summary>A note of a synthesised sound. Its pitch glides from one frequency to another.</summary>
internal readonly record struct SoundNote(SoundVoice Voice, float At, float Length, float From, float To)
{
    public float End => At + Length;
}
