namespace Platform;

/// <summary>
/// Plays voices that come over a line, which never brings them evenly: each begins a little late, so that what is late
/// later on is not heard as a gap. Whoever falls behind is brought back where they are quiet.
/// </summary>
public sealed class VoicePlayback(IVoiceDevice device)
{
    private const int Millisecond = IVoiceDevice.Rate / 1000;

    /// <summary>With less than this left the loudspeaker is as good as dry.</summary>
    private const int Dry = 4 * Millisecond;

    private const int LeastLead = 40 * Millisecond;
    private const int MostLead = 120 * Millisecond;
    private const int LeadStep = 20 * Millisecond;

    /// <summary>So much more than its lead may wait of a voice.</summary>
    private const int Slack = 30 * Millisecond;

    /// <summary>Beyond this even speech is left out.</summary>
    private const int MostWaiting = 250 * Millisecond;

    private const uint Speech = 30;

    /// <summary>A lead of which so much was left for so many frames may be shorter.</summary>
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

        /// <summary>The least that waited since the watch began.</summary>
        public int Left { get; private set; }

        public void Watch() => (frames, Left) = (0, int.MaxValue);

        /// <returns>True when the watch is over.</returns>
        public bool EndsWatch(int waiting)
        {
            Left = Math.Min(Left, waiting);
            return ++frames > WatchedFrames;
        }
    }
}
