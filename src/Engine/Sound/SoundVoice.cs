namespace Engine;

/// <summary>A group of notes in a synthesised sound. Its properties are the attributes of its XML element.</summary>
internal abstract class SoundVoice
{
    public SoundWave Wave { get; set; }

    public float Volume { get; set; } = 0.4f;

    /// <summary>Seconds before the first note.</summary>
    public float At { get; set; }

    /// <summary>How long a note takes to reach its full volume, in seconds.</summary>
    public float Attack { get; set; } = 0.005f;

    /// <summary>How long a note takes to fade out at its end, in seconds.</summary>
    public float Release { get; set; } = 0.08f;

    /// <summary>
    /// How long a note takes to fade to about a third of its volume, in seconds, like a plucked string. If it is 0, the volume stays the
    /// same.
    /// </summary>
    public float Decay { get; set; }

    /// <summary>How far the pitch moves up and down, in Hz.</summary>
    public float Vibrato { get; set; }

    /// <summary>
    /// The frequency in Hz above which tones are muffled, or 0 to muffle none. It changes to <see cref="CutTo"/> during the note.
    /// </summary>
    public float Cut { get; set; }

    public float? CutTo { get; set; }

    /// <summary>Creates the notes of this group.</summary>
    /// <param name="phrases">Named sequences of notes that tunes can use.</param>
    public abstract IEnumerable<SoundNote> CreateNotes(IReadOnlyDictionary<string, string> phrases, Action<string> reportError);
}
