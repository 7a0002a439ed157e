namespace Engine;

/// <summary>A note that glides from one pitch to another, and can be repeated.</summary>
internal sealed class SoundTone : SoundVoice
{
    public float? From { get; set; }

    public float? To { get; set; }

    public float Length { get; set; } = 0.2f;

    public int Count { get; set; } = 1;

    /// <summary>Seconds from the start of one repetition to the start of the next.</summary>
    public float Every { get; set; } = 0.2f;

    public override IEnumerable<SoundNote> CreateNotes(IReadOnlyDictionary<string, string> phrases, Action<string> reportError)
    {
        if (Wave == SoundWave.Noise && (From ?? To) is not null) reportError("noise has no pitch; \"cut\" and \"cutTo\" make it dull.");
        var from = From ?? 440;
        for (var i = 0; i < Count; i++) yield return new SoundNote(this, At + i * Every, Length, from, To ?? from);
    }
}
