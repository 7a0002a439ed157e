namespace Engine;

/// <summary>What a written sound says about itself as a whole.</summary>
internal sealed class SoundSettings
{
    /// <summary>How loud it is where it is loudest, as <see cref="Loudness"/> measures it, however its tones add up.</summary>
    public float Loud { get; set; } = -20;

    /// <summary>Seconds, when it is not over with its last tone.</summary>
    public float Length { get; set; }

    /// <summary>Beats a minute for the tunes that have none of their own.</summary>
    public float Tempo { get; set; } = 110;

    /// <summary>Repeats without a seam: what sounds beyond its end goes on into its beginning.</summary>
    public bool Round { get; set; }
}
