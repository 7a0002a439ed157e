namespace Engine;

/// <summary>The notes of a synthesised sound. Their samples are calculated only while the sound is playing.</summary>
internal sealed class SoundScore
{
    /// <summary>How much of a sound is used to measure its loudness, in seconds.</summary>
    private const int MeasuredSeconds = 30;

    private const int MeasureRate = 32000;

    private readonly Lazy<Task<float>> gain;

    private SoundScore(List<SoundNote> notes, SoundSettings settings)
    {
        // A sound that repeats without a gap ends with its last beat, even if notes are still fading out.
        Length = settings.Length > 0 ? settings.Length : notes.Max(note => settings.Round ? note.At : note.End);
        IsRound = settings.Round;
        Notes = [.. notes.Where(static note => note.Length > 0).OrderBy(static note => note.At)];
        gain = new Lazy<Task<float>>(() => Task.Run(() => CalculateGain(settings.Loud)));
    }

    public IReadOnlyList<SoundNote> Notes { get; }

    public float Length { get; }

    /// <summary>Whether the sound repeats without a gap. Its last notes then fade out during the next repetition.</summary>
    public bool IsRound { get; }

    /// <summary>
    /// The factor by which the samples are multiplied to reach the intended loudness. Reading this property starts the calculation.
    /// </summary>
    public Task<float> Gain => gain.Value;

    public static SoundScore Read(ContentNode root, AssetFile file)
    {
        var settings = root.ReadAttributesInto(new SoundSettings(), file);
        var phrases = new Dictionary<string, string>();
        var notes = new List<SoundNote>();
        foreach (var node in root.Children)
        {
            SoundVoice? voice = node.Name switch
            {
                "tone" => new SoundTone(),
                "tune" => new SoundTune { Tempo = settings.Tempo },
                _ => null,
            };
            if (voice is not null)
                notes.AddRange(node.ReadAttributesInto(voice, file).CreateNotes(phrases, text => file.ReportError(node, text)));
            else if (node.Name == "phrase") phrases[node["name"] ?? ""] = node["notes"] ?? "";
            else file.ReportError(node, "expected a tone, a tune or a phrase.");
        }
        if (notes.Count == 0) file.ReportError(root, "nothing sounds.");
        return new SoundScore(notes, settings);
    }

    private float CalculateGain(float targetLoudness)
    {
        var both = new float[(int)(MathF.Min(Length, MeasuredSeconds) * MeasureRate) * 2];
        new SynthesizedStream(this, 0, MeasureRate).Read(both);
        var samples = new float[both.Length / 2];
        for (var i = 0; i < samples.Length; i++) samples[i] = both[i * 2];
        return MathF.Pow(10, (targetLoudness - Loudness.MeasureLoudestPart(samples, MeasureRate)) / 20);
    }
}
