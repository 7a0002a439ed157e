using Platform;

namespace Speech;

/// <summary>
/// Splits the player's speech into phrases at the pauses. Silence and short noises are left out, because the speech recognition would find
/// words in them.
/// </summary>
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

    /// <summary>Adds the next block of sound.</summary>
    /// <returns>The phrase that ends with this block, or null.</returns>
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

    /// <summary>Ends the current phrase.</summary>
    /// <returns>The sound of the phrase, or null if it is too short.</returns>
    public float[]? End()
    {
        var phrase = spoken >= Count(Shortest) ? samples.ConvertAll(sample => sample / (float)-short.MinValue).ToArray() : null;
        samples.Clear();
        spoken = quiet = 0;
        return phrase;
    }

    private static int Count(double seconds) => (int)(seconds * IRealtimeAsr.Rate);
}
