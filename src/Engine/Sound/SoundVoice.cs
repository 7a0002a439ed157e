namespace Engine;

/// <summary>One written line of tones. Its properties are what the line may say.</summary>
internal abstract class SoundVoice
{
    public SoundWave Wave { get; set; }

    public float Volume { get; set; } = 0.4f;

    /// <summary>Seconds until the first tone.</summary>
    public float At { get; set; }

    /// <summary>Seconds in which a tone comes up.</summary>
    public float Attack { get; set; } = 0.005f;

    /// <summary>Seconds in which it fades at its end.</summary>
    public float Release { get; set; } = 0.08f;

    /// <summary>Seconds in which it dies away to a third, as a plucked string does; 0 for a tone that stays.</summary>
    public float Decay { get; set; }

    /// <summary>How far the pitch trembles, in Hz.</summary>
    public float Vibrato { get; set; }

    /// <summary>The pitch above which it is dull; 0 for none. It glides to <see cref="CutTo"/>.</summary>
    public float Cut { get; set; }

    public float? CutTo { get; set; }

    /// <param name="phrases">Notes that have a name in this sound.</param>
    public abstract IEnumerable<SoundNote> Write(IReadOnlyDictionary<string, string> phrases, Action<string> report);
}
