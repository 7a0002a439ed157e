namespace Engine;

/// <summary>A group of notes in a synthesised sound. Its properties are the attributes of its XML element.</summary>
internal abstract class SoundVoice
{
    public SoundWave Wave { get; set; }

    public float Volume { get; set; } = 0.4f;

    /// <summary>Seconds before the first note.</summary>
    public float At { get; set; }

    /// <summary>Seconds in which a note rises to its full volume.</summary>
    public float Attack { get; set; } = 0.005f;

    /// <summary>Seconds in which a note fades out at its end.</summary>
    public float Release { get; set; } = 0.08f;

    /// <summary>
    /// Seconds in which a note fades to about a third of its volume, like a plucked string. If it is 0, the volume stays the same.
    /// </summary>
    public float Decay { get; set; }

    /// <summary>How far the pitch moves up and down, in Hz.</summary>
    public float Vibrato { get; set; }

    /// <summary>
    /// The frequency in Hz above which tones are muffled, or 0 to muffle none. It changes to <see cref="CutTo"/> during the note.
    /// </summary>
    public float Cut { get; set; }

    public float? CutTo { get; set; }

    /// <param name="phrases">Sequences of notes by their names, which tunes can contain.</param>
    public abstract IEnumerable<SoundNote> CreateNotes(IReadOnlyDictionary<string, string> phrases, Action<string> reportError);
}
