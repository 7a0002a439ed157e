using Platform;

namespace Client.Tests.Social;

/// <summary>
/// A microphone before which a tone begins, and a loudspeaker whose sound is kept: both reckoned by the clock, in pieces as
/// large as those of a real sound card.
/// </summary>
internal sealed class TestSound(TimeProvider clock) : IVoiceDevice
{
    private const int Piece = 1024;
    private const int Quiet = 100;

    private readonly DateTimeOffset began = clock.GetUtcNow();
    private readonly Dictionary<long, Queue<short>> voices = [];
    private readonly List<short> played = [];
    private long captured = -1;

    /// <summary>When the tone begins; before, the microphone hears nothing.</summary>
    public DateTimeOffset ToneBegins { get; set; } = DateTimeOffset.MaxValue;

    /// <summary>How many were ever heard, each with a voice of its own.</summary>
    public int VoiceCount => voices.Count;

    private long Now => (long)((clock.GetUtcNow() - began).TotalSeconds * IVoiceDevice.Rate) / Piece * Piece;

    public void Capture(bool on) => captured = on ? Now : -1;

    public bool TryRead(short[] frame)
    {
        if (captured < 0 || Now - captured < frame.Length) return false;
        for (var i = 0; i < frame.Length; i++)
        {
            var at = captured++ / (double)IVoiceDevice.Rate;
            frame[i] = began.AddSeconds(at) < ToneBegins ? (short)0 : (short)(8000 * Math.Sin(at * 440 * Math.Tau));
        }
        return true;
    }

    public void Play(long speaker, ReadOnlySpan<short> samples)
    {
        PlayOn();
        if (!voices.TryGetValue(speaker, out var voice)) voices[speaker] = voice = [];
        foreach (var sample in samples) voice.Enqueue(sample);
    }

    public int Waiting(long speaker)
    {
        PlayOn();
        return voices.TryGetValue(speaker, out var voice) ? voice.Count : 0;
    }

    /// <summary>How long after its beginning the tone was first heard, and how often it was silent since.</summary>
    public (double Delay, int Gaps) Judge(DateTimeOffset toneBegan)
    {
        PlayOn();
        var first = played.FindIndex(sample => Math.Abs(sample) > Quiet);
        var (gaps, silent) = (0, 0);
        // A packed tone rings a little before it sounds.
        foreach (var sample in played.Skip(first + IVoiceDevice.FrameLength))
        {
            silent = Math.Abs(sample) > Quiet ? 0 : silent + 1;
            if (silent == IVoiceDevice.Rate / 1000) gaps++;
        }
        return (first / (double)IVoiceDevice.Rate - (toneBegan - began).TotalSeconds, gaps);
    }

    /// <summary>How often it was silent for less time than a pause takes.</summary>
    public int CountGaps(double pause)
    {
        PlayOn();
        var (gaps, silent) = (0, IVoiceDevice.Rate);
        foreach (var sample in played)
        {
            if (Math.Abs(sample) <= Quiet)
            {
                silent++;
                continue;
            }
            if (silent > IVoiceDevice.Rate / 1000 && silent < pause * IVoiceDevice.Rate) gaps++;
            silent = 0;
        }
        return gaps;
    }

    private void PlayOn()
    {
        while (played.Count < Now)
        {
            for (var i = 0; i < Piece; i++)
            {
                var sum = 0;
                foreach (var voice in voices.Values)
                    if (voice.TryDequeue(out var sample)) sum += sample;
                played.Add((short)sum);
            }
        }
    }
}
