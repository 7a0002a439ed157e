using Platform;

namespace Speech;

/// <summary>Cuts what is said into phrases at the pauses. Silence and short noises are left out: a model hears sentences in them.</summary>
internal sealed class PhraseCutter
{
    private const uint Speech = 30;
    private const double Before = 0.3;
    private const double Pause = 0.6;
    private const double Shortest = 0.25;
    private const double Longest = 6;

    private readonly List<short> samples = [];
    private int spoken;
    private int quiet;

    /// <summary>Takes the next block of sound.</summary>
    /// <returns>The phrase that it has ended, if any.</returns>
    public float[]? Add(ReadOnlySpan<short> block)
    {
        if (VoiceCodec.Loudness(block) > Speech)
        {
            spoken += quiet + block.Length;
            quiet = 0;
        }
        else if (spoken > 0)
        {
            quiet += block.Length;
        }
        samples.AddRange(block);
        if (spoken == 0)
        {
            var tooEarly = samples.Count - Count(Before);
            if (tooEarly > 0) samples.RemoveRange(0, tooEarly);
            return null;
        }
        return quiet >= Count(Pause) || samples.Count + block.Length > Count(Longest) ? End() : null;
    }

    /// <summary>Ends the phrase that is being said.</summary>
    public float[]? End()
    {
        var phrase = spoken >= Count(Shortest) ? samples.ConvertAll(sample => sample / (float)-short.MinValue).ToArray() : null;
        samples.Clear();
        spoken = quiet = 0;
        return phrase;
    }

    private static int Count(double seconds) => (int)(seconds * IRealtimeAsr.Rate);
}
