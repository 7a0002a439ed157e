using Whisper.net;

namespace Speech;

/// <summary>A speech recognition model in memory. It recognises one phrase at a time.</summary>
internal sealed class LoadedSpeechModel(string model) : IDisposable
{
    /// <summary>More threads would be slower while the game is busy, because they have to wait for each other.</summary>
    private const int Threads = 2;
    private const int MaxTokens = 24;

    /// <summary>How much sound the model processes at once, in fiftieths of a second. The default would take much longer.</summary>
    private const int SoundLength = 448;

    private const float MaxNoSpeechProbability = 0.6f;

    private readonly WhisperFactory factory = WhisperFactory.FromPath(model);
    private readonly List<SegmentData> segments = [];
    private WhisperProcessor? processor;
    private string? prompt;

    /// <summary>Returns the words in a phrase, without punctuation.</summary>
    /// <param name="phrase">The sound of the phrase, or an empty array to only prepare the model.</param>
    /// <param name="expectedPhrases">Phrases that the player will probably say. They help the model to distinguish words that sound
    /// alike.</param>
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
        // Begin with "These are sentences in Mandarin" in simplified characters, so that the model uses such characters, too.
        var newPrompt = "以下是普通话的句子。" + string.Concat(expectedPhrases.Select(text => text + "。"));
        if (processor is not null && prompt == newPrompt) return;
        processor?.Dispose();
        prompt = newPrompt;
        var builder = factory.CreateBuilder()
            .WithLanguage("zh")
            .WithNoContext()
            .WithSingleSegment()
            // Don't let the model retry. Otherwise, it could spend a minute on sound without words.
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
