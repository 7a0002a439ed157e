using System.Collections.Concurrent;
using Platform;

namespace Speech;

/// <summary>Turns the player's speech into text. One thread receives the sound, and another recognises it.</summary>
internal sealed class Recognition
{
    private readonly IAsrCallBack listener;
    private readonly IPcmAudioDataSource source;
    private readonly Func<float[], string> recognise;
    private readonly BlockingCollection<float[]> phrases = [];
    private readonly List<string> texts = [];
    private readonly Thread recognitionThread;
    private volatile bool isCancelled;

    public Recognition(IAsrCallBack listener, IPcmAudioDataSource source, Func<float[], string> recognise)
    {
        (this.listener, this.source, this.recognise) = (listener, source, recognise);
        recognitionThread = StartThread("speech", RecognisePhrases);
        StartThread("speech sound", ReadSound);
    }

    /// <summary>
    /// Waits until everything has been recognised, and sends the whole text to the listener. The sound source must be closed first.
    /// </summary>
    public void Finish()
    {
        recognitionThread.Join();
        if (!isCancelled) listener.OnSuccess(string.Concat(texts));
    }

    /// <summary>Stops the recognition. The listener receives no more text, not even that of the current phrase.</summary>
    public void Cancel() => isCancelled = true;

    private static Thread StartThread(string name, ThreadStart work)
    {
        var thread = new Thread(work) { Name = name, IsBackground = true };
        thread.Start();
        return thread;
    }

    private void ReadSound()
    {
        var cutter = new PhraseCutter();
        while (!isCancelled && source.Read() is { } block) AddPhrase(cutter.AddBlock(block));
        AddPhrase(cutter.EndPhrase());
        phrases.CompleteAdding();
    }

    private void AddPhrase(float[]? phrase)
    {
        if (phrase is not null) phrases.Add(phrase);
    }

    private void RecognisePhrases()
    {
        // Prepare the model while the player is still saying the first phrase.
        recognise([]);
        foreach (var phrase in phrases.GetConsumingEnumerable())
        {
            if (isCancelled) continue;
            var text = recognise(phrase);
            if (text.Length == 0 || isCancelled) continue;
            texts.Add(text);
            listener.OnSliceSuccess(text);
            listener.OnSegmentSuccess(text);
        }
    }
}
