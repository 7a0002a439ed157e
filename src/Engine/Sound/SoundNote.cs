namespace Engine;

/// <summary>One tone of a written sound: when, how long, and from which pitch to which.</summary>
internal readonly record struct SoundNote(SoundVoice Voice, float At, float Length, float From, float To)
{
    public float End => At + Length;
}
