namespace Engine;

/// <summary>The settings of a whole synthesised sound, which are the attributes of its root element.</summary>
internal sealed class SoundSettings
{
    /// <summary>The loudness of the loudest part of the sound, in LUFS.</summary>
    public float Loud { get; set; } = -20;

    /// <summary>The length of the sound in seconds. If it is 0, the sound ends with its last note.</summary>
    public float Length { get; set; }

    /// <summary>Beats per minute, for tunes that don't have a tempo of their own.</summary>
    public float Tempo { get; set; } = 110;

    /// <summary>Whether the sound repeats without a gap. Its last notes then fade out during the next repetition.</summary>
    public bool Round { get; set; }
}
