using Whisper.net;

namespace Speech;

/// <summary>A speech recognition model that is loaded into memory. It recognises one phrase at a time.</summary>
internal sealed class LoadedSpeechModel(string model) : IDisposable
{
    /// <summary>
    /// The number of threads. More of them would be slower while the game is busy, because they often have to wait for each other.
    /// </summary>
    private const int Threads = 2;
    private const int MostTokens = 24;

    /// <summary>
    /// How much sound the model looks at, in fiftieths of a second. It is a little more than the longest phrase, because the default would
    /// take five times as long.
    /// </summary>
    private const int Context = 448;

    private const float SurelyNothing = 0.6f;

    private readonly WhisperFactory factory = WhisperFactory.FromPath(model);
    private readonly List<SegmentData> heard = [];
    private WhisperProcessor? processor;
    private string? prompt;

    /// <summary>Returns the words in a phrase, without punctuation.</summary>
    /// <param name="phrase">The sound of the phrase. If it is empty, the model only prepares itself.</param>
    /// <param name="expected">Phrases that the player will probably say. They help to tell apart words that sound alike.</param>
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
        // The first sentence makes the model write simplified Chinese characters.
        var wanted = "以下是普通话的句子。" + string.Concat(expected.Select(text => text + "。"));
        if (processor is not null && prompt == wanted) return;
        processor?.Dispose();
        prompt = wanted;
        var builder = factory.CreateBuilder()
            .WithLanguage("zh")
            .WithNoContext()
            .WithSingleSegment()
            // Don't let the model try again, because sound without words would then take up to a minute.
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
