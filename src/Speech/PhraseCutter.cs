using Platform;

namespace Speech;

/// <summary>
/// Splits the player's speech into phrases at the pauses. It leaves out short noises, because the model would mistake them for words.
/// </summary>
internal sealed class PhraseCutter
{
    private const uint SpeechVolume = 30;
    private const double SecondsBeforeSpeech = 0.3;
    private const double PauseSeconds = 0.6;
    private const double MinSpeechSeconds = 0.25;
    private const double MaxPhraseSeconds = 6;

    private readonly List<short> samples = [];
    private int speechLength;
    private int pauseLength;

    /// <summary>Adds a block of sound. Returns the phrase that ends with this block, or null if no phrase ends.</summary>
    public float[]? AddBlock(ReadOnlySpan<short> block)
    {
        if (VoiceCodec.GetVolume(block) > SpeechVolume)
        {
            speechLength += pauseLength + block.Length;
            pauseLength = 0;
        }
        else if (speechLength > 0)
        {
            pauseLength += block.Length;
        }
        samples.AddRange(block);
        if (speechLength == 0)
        {
            var surplus = samples.Count - ToSampleCount(SecondsBeforeSpeech);
            if (surplus > 0) samples.RemoveRange(0, surplus);
            return null;
        }
        return pauseLength >= ToSampleCount(PauseSeconds) || samples.Count + block.Length > ToSampleCount(MaxPhraseSeconds)
            ? EndPhrase() : null;
    }

    /// <summary>Ends the current phrase, and returns its sound. Returns null if the phrase is too short.</summary>
    public float[]? EndPhrase()
    {
        var phrase = speechLength >= ToSampleCount(MinSpeechSeconds)
            ? samples.ConvertAll(sample => sample / (float)-short.MinValue).ToArray() : null;
        samples.Clear();
        speechLength = pauseLength = 0;
        return phrase;
    }

    private static int ToSampleCount(double seconds) => (int)(seconds * IRealtimeAsr.Rate);
}
