using Whisper.net;

namespace Speech;

/// <summary>A speech recognition model that is loaded into memory. It recognises one phrase at a time.</summary>
internal sealed class LoadedSpeechModel(string model) : IDisposable
{
    /// <summary>
    /// The number of threads. More of them would be slower while the game is busy, because they often have to wait for each other.
    /// </summary>
    private const int Threads = 2;
    private const int MaxTokens = 24;

    /// <summary>
    /// How much sound the model looks at, in fiftieths of a second. It is a little more than the longest phrase, because the default would
    /// take five times as long.
    /// </summary>
    private const int SoundLength = 448;

    private const float MaxNoSpeechProbability = 0.6f;

    private readonly WhisperFactory factory = WhisperFactory.FromPath(model);
    private readonly List<SegmentData> segments = [];
    private WhisperProcessor? processor;
    private string? prompt;

    /// <summary>Returns the words in a phrase, without punctuation.</summary>
    /// <param name="phrase">The sound of the phrase. If it is empty, the model only prepares itself.</param>
    /// <param name="expectedPhrases">Phrases that the player will probably say. They help to tell apart words that sound alike.</param>
    public string Recognise(float[] phrase, IReadOnlyCollection<string> expectedPhrases)
    {
        PrepareProcessor(expectedPhrases);
        if (phrase.Length == 0) return "";
        segments.Clear();
        processor!.Process(phrase);
        return string.Concat(
            segments.Where(segment => segment.NoSpeechProbability <= MaxNoSpeechProbability)
                .SelectMany(segment => segment.Text)
                .Where(char.IsLetterOrDigit));
    }

    public void Dispose()
    {
        processor?.Dispose();
        factory.Dispose();
    }

    private void PrepareProcessor(IReadOnlyCollection<string> expectedPhrases)
    {
        // The first sentence makes the model write simplified Chinese characters.
        var newPrompt = "以下是普通话的句子。" + string.Concat(expectedPhrases.Select(text => text + "。"));
        if (processor is not null && prompt == newPrompt) return;
        processor?.Dispose();
        prompt = newPrompt;
        var builder = factory.CreateBuilder()
            .WithLanguage("zh")
            .WithNoContext()
            .WithSingleSegment()
            // Don't let the model try again, because sound without words would then take up to a minute.
            .WithTemperature(0)
            .WithTemperatureInc(0)
            .WithMaxTokensPerSegment(MaxTokens)
            .WithAudioContextSize(SoundLength)
            .WithThreads(Threads)
            .WithPrompt(newPrompt)
            .WithSegmentEventHandler(segments.Add)
            .WithGreedySamplingStrategy(greedy => greedy.WithBestOf(1));
        processor = builder.Build();
    }
}
