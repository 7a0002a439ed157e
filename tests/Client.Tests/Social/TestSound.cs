using Platform;

namespace Client.Tests.Social;

/// <summary>A simulated sound card. Its microphone records a tone, and its loudspeaker stores what it plays.</summary>
internal sealed class TestSound(TimeProvider clock) : IVoiceDevice
{
    private const int BlockSize = 1024;
    private const int MaxSilentLevel = 100;

    private readonly DateTimeOffset startTime = clock.GetUtcNow();
    private readonly Dictionary<long, Queue<short>> voices = [];
    private readonly List<short> played = [];
    private long captured = -1;

    /// <summary>When the tone begins. Before that, the microphone records silence.</summary>
    public DateTimeOffset ToneBegins { get; set; } = DateTimeOffset.MaxValue;

    /// <summary>The number of voices that have been played so far.</summary>
    public int VoiceCount => voices.Count;

    /// <summary>The number of pieces of sound that have arrived so far.</summary>
    public int PieceCount { get; private set; }

    private long Now => (long)((clock.GetUtcNow() - startTime).TotalSeconds * IVoiceDevice.Rate) / BlockSize * BlockSize;

    public void SetMicrophone(bool isOn) => captured = isOn ? Now : -1;

    public bool TryReadRecordedFrame(short[] frame)
    {
        if (captured < 0 || Now - captured < frame.Length) return false;
        for (var i = 0; i < frame.Length; i++)
        {
            var at = captured++ / (double)IVoiceDevice.Rate;
            frame[i] = startTime.AddSeconds(at) < ToneBegins ? (short)0 : (short)(8000 * Math.Sin(at * 440 * Math.Tau));
        }
        return true;
    }

    public void Play(long speakerId, ReadOnlySpan<short> samples)
    {
        PieceCount++;
        PlayWaitingSamples();
        if (!voices.TryGetValue(speakerId, out var voice)) voices[speakerId] = voice = [];
        foreach (var sample in samples) voice.Enqueue(sample);
    }

    public int CountWaitingSamples(long speakerId)
    {
        PlayWaitingSamples();
        return voices.TryGetValue(speakerId, out var voice) ? voice.Count : 0;
    }

    /// <summary>Returns the delay of the tone in seconds, and how often it was interrupted.</summary>
    public (double Delay, int Gaps) MeasureToneDelayAndGaps(DateTimeOffset toneBegan)
    {
        PlayWaitingSamples();
        var first = played.FindIndex(sample => Math.Abs(sample) > MaxSilentLevel);
        var (gaps, silent) = (0, 0);
        // Skip the first frame, because compression makes the tone audible a little too early.
        foreach (var sample in played.Skip(first + IVoiceDevice.FrameLength))
        {
            silent = Math.Abs(sample) > MaxSilentLevel ? 0 : silent + 1;
            if (silent == IVoiceDevice.Rate / 1000) gaps++;
        }
        return (first / (double)IVoiceDevice.Rate - (toneBegan - startTime).TotalSeconds, gaps);
    }

    /// <summary>Returns how often the sound was interrupted.</summary>
    /// <param name="minPauseSeconds">Silences of at least this many seconds count as pauses, not as interruptions.</param>
    public int CountInterruptions(double minPauseSeconds)
    {
        PlayWaitingSamples();
        var (gaps, silent) = (0, IVoiceDevice.Rate);
        foreach (var sample in played)
        {
            if (Math.Abs(sample) <= MaxSilentLevel)
            {
                silent++;
                continue;
            }
            if (silent > IVoiceDevice.Rate / 1000 && silent < minPauseSeconds * IVoiceDevice.Rate) gaps++;
            silent = 0;
        }
        return gaps;
    }

    public static int CountAudibleSamples(IEnumerable<short> samples) => samples.Count(sample => Math.Abs(sample) > MaxSilentLevel);

    /// <summary>Returns how many of the samples that have been played can be heard.</summary>
    public int CountAudibleSamples()
    {
        PlayWaitingSamples();
        return CountAudibleSamples(played);
    }

    private void PlayWaitingSamples()
    {
        while (played.Count < Now)
        {
            for (var i = 0; i < BlockSize; i++)
            {
                var sum = 0;
                foreach (var voice in voices.Values)
                    if (voice.TryDequeue(out var sample)) sum += sample;
                played.Add((short)sum);
            }
        }
    }
}
