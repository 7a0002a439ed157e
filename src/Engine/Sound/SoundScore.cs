namespace Engine;

/// <summary>A written sound: all its tones in order. They become samples only where they are heard.</summary>
internal sealed class SoundScore
{
    /// <summary>The first half minute of a long piece tells how loud it is.</summary>
    private const int Measured = 30;

    private const int MeasureRate = 32000;

    private readonly Lazy<Task<float>> gain;

    private SoundScore(List<SoundNote> notes, SoundSettings settings)
    {
        // A round piece is over with its last beat, whatever still rings.
        Length = settings.Length > 0 ? settings.Length : notes.Max(note => settings.Round ? note.At : note.End);
        IsRound = settings.Round;
        Notes = [.. notes.Where(static note => note.Length > 0).OrderBy(static note => note.At)];
        gain = new Lazy<Task<float>>(() => Task.Run(() => FindGain(settings.Loud)));
    }

    public IReadOnlyList<SoundNote> Notes { get; }

    public float Length { get; }

    /// <summary>What rings beyond the end goes on into the beginning when the sound repeats.</summary>
    public bool IsRound { get; }

    /// <summary>What makes it as loud as it should be. Finding it takes a moment, so it is asked for beforehand.</summary>
    public Task<float> Gain => gain.Value;

    public static SoundScore Read(ContentNode root, AssetFile file)
    {
        var settings = root.ReadInto(new SoundSettings(), file);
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
            if (voice is not null) notes.AddRange(node.ReadInto(voice, file).Write(phrases, text => file.Error(node, text)));
            else if (node.Name == "phrase") phrases[node["name"] ?? ""] = node["notes"] ?? "";
            else file.Error(node, "expected a tone, a tune or a phrase.");
        }
        if (notes.Count == 0) file.Error(root, "nothing sounds.");
        return new SoundScore(notes, settings);
    }

    private float FindGain(float loud)
    {
        var both = new float[(int)(MathF.Min(Length, Measured) * MeasureRate) * 2];
        new WrittenStream(this, 0, MeasureRate).Read(both);
        var samples = new float[both.Length / 2];
        for (var i = 0; i < samples.Length; i++) samples[i] = both[i * 2];
        return MathF.Pow(10, (loud - Loudness.Loudest(samples, MeasureRate)) / 20);
    }
}
