using System.Collections.Concurrent;
using Platform;

namespace Speech;

/// <summary>One recognition, from its start to its end: sound comes in on one thread, phrases are understood on another.</summary>
internal sealed class Recognition
{
    private readonly IAsrCallBack listener;
    private readonly IPcmAudioDataSource source;
    private readonly Func<float[], string> hear;
    private readonly BlockingCollection<float[]> phrases = [];
    private readonly List<string> texts = [];
    private readonly Thread understanding;
    private volatile bool isCancelled;

    public Recognition(IAsrCallBack listener, IPcmAudioDataSource source, Func<float[], string> hear)
    {
        (this.listener, this.source, this.hear) = (listener, source, hear);
        understanding = Start("speech", Understand);
        Start("speech sound", Listen);
    }

    /// <summary>Waits until all is understood that was said, and tells the whole of it. The source must have ended.</summary>
    public void Finish()
    {
        understanding.Join();
        if (!isCancelled) listener.OnSuccess(string.Concat(texts));
    }

    /// <summary>Nobody wants to hear any more; the phrase that is being worked on is dropped.</summary>
    public void Cancel() => isCancelled = true;

    private static Thread Start(string name, ThreadStart work)
    {
        var thread = new Thread(work) { Name = name, IsBackground = true };
        thread.Start();
        return thread;
    }

    private void Listen()
    {
        var cutter = new PhraseCutter();
        while (!isCancelled && source.Read() is { } block) Add(cutter.Add(block));
        Add(cutter.End());
        phrases.CompleteAdding();
    }

    private void Add(float[]? phrase)
    {
        if (phrase is not null) phrases.Add(phrase);
    }

    private void Understand()
    {
        // Gets the model ready while the first one is still being said.
        hear([]);
        foreach (var phrase in phrases.GetConsumingEnumerable())
        {
            if (isCancelled) continue;
            var text = hear(phrase);
            if (text.Length == 0 || isCancelled) continue;
            texts.Add(text);
            listener.OnSliceSuccess(text);
            listener.OnSegmentSuccess(text);
        }
    }
}
