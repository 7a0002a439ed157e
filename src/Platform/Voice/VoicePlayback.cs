namespace Platform;

/// <summary>
/// Plays voices that arrive over the network. Each voice is delayed a little, because the network doesn't deliver it evenly, and there
/// would be gaps.
/// </summary>
public sealed class VoicePlayback(IVoiceDevice device)
{
    private const int Millisecond = IVoiceDevice.Rate / 1000;

    /// <summary>If fewer samples than this are waiting, the voice is about to run out.</summary>
    private const int Dry = 4 * Millisecond;

    private const int LeastLead = 40 * Millisecond;
    private const int MostLead = 120 * Millisecond;
    private const int LeadStep = 20 * Millisecond;

    /// <summary>Number of samples that may wait in addition to the voice's delay. If there are more, quiet frames are left out.</summary>
    private const int Slack = 30 * Millisecond;

    /// <summary>Number of waiting samples above which new frames are left out, even if they contain speech.</summary>
    private const int MostWaiting = 250 * Millisecond;

    private const uint Speech = 30;

    /// <summary>If this many samples were always waiting while the voice was measured, its delay is longer than necessary.</summary>
    private const int Unneeded = LeadStep + 20 * Millisecond;
    private const int WatchedFrames = 500;

    private static readonly short[] Silence = new short[MostLead];

    private readonly Dictionary<long, Pace> paces = [];

    public void Play(long speaker, ReadOnlySpan<short> frame)
    {
        if (!paces.TryGetValue(speaker, out var pace)) paces[speaker] = pace = new Pace();
        var waiting = device.Waiting(speaker);
        if (waiting < Dry)
        {
            pace.Lead = Math.Min(pace.Lead + LeadStep, MostLead);
            pace.Watch();
            device.Play(speaker, Silence.AsSpan(0, pace.Lead));
        }
        else if (waiting > MostWaiting || (waiting > pace.Lead + Slack && VoiceCodec.Loudness(frame) < Speech))
        {
            return;
        }
        else if (pace.EndsWatch(waiting))
        {
            if (pace.Left >= Unneeded) pace.Lead = Math.Max(pace.Lead - LeadStep, LeastLead);
            pace.Watch();
        }
        device.Play(speaker, frame);
    }

    private sealed class Pace
    {
        private int frames;

        public int Lead { get; set; } = LeastLead - LeadStep;

        /// <summary>The lowest number of waiting samples since the measurement began.</summary>
        public int Left { get; private set; }

        public void Watch() => (frames, Left) = (0, int.MaxValue);

        /// <returns>Whether the measurement is complete.</returns>
        public bool EndsWatch(int waiting)
        {
            Left = Math.Min(Left, waiting);
            return ++frames > WatchedFrames;
        }
    }
}
