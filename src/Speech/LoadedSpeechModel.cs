using Whisper.net;

namespace Speech;

/// <summary>A loaded model. It hears one phrase at a time.</summary>
internal sealed class LoadedSpeechModel(string model) : IDisposable
{
    /// <summary>They wait for each other at every step: more of them take many times as long while the machine is busy drawing.</summary>
    private const int Threads = 2;
    private const int MostTokens = 24;

    /// <summary>
    /// How much sound the model looks at, in fiftieths of a second: the longest phrase and a little more. All of it would
    /// take five times as long.
    /// </summary>
    private const int Context = 448;

    private const float SurelyNothing = 0.6f;

    private readonly WhisperFactory factory = WhisperFactory.FromPath(model);
    private readonly List<SegmentData> heard = [];
    private WhisperProcessor? processor;
    private string? prompt;

    /// <summary>The words in a phrase, without any signs between them.</summary>
    /// <param name="phrase">Its sound; nothing only gets the model ready.</param>
    /// <param name="expected">What may be said, for words that sound alike.</param>
    public string Hear(float[] phrase, IReadOnlyCollection<string> expected)
    {
        Prepare(expected);
        if (phrase.Length == 0) return "";
        heard.Clear();
        processor!.Process(phrase);
        return string.Concat(
            heard.Where(segment => segment.NoSpeechProbability <= SurelyNothing)
                .SelectMany(segment => segment.Text)
                .Where(char.IsLetterOrDigit));
    }

    public void Dispose()
    {
        processor?.Dispose();
        factory.Dispose();
    }

    private void Prepare(IReadOnlyCollection<string> expected)
    {
        // The sentence asks for simplified characters.
        var wanted = "以下是普通话的句子。" + string.Concat(expected.Select(text => text + "。"));
        if (processor is not null && prompt == wanted) return;
        processor?.Dispose();
        prompt = wanted;
        var builder = factory.CreateBuilder()
            .WithLanguage("zh")
            .WithNoContext()
            .WithSingleSegment()
            // One try: others cost up to a minute, for sound that holds no words.
            .WithTemperature(0)
            .WithTemperatureInc(0)
            .WithMaxTokensPerSegment(MostTokens)
            .WithAudioContextSize(Context)
            .WithThreads(Threads)
            .WithPrompt(wanted)
            .WithSegmentEventHandler(heard.Add)
            .WithGreedySamplingStrategy(greedy => greedy.WithBestOf(1));
        processor = builder.Build();
    }
}
