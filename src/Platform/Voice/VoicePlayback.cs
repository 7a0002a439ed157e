namespace Platform;

/// <summary>
/// Plays voices that arrive over the network. Each voice is delayed a little, because the network doesn't deliver it evenly, and there
/// would be gaps.
/// </summary>
public sealed class VoicePlayback(IVoiceDevice device)
{
    private const int Millisecond = IVoiceDevice.Rate / 1000;

    /// <summary>If fewer samples than this are waiting, the voice is about to run out.</summary>
    private const int MinWaiting = 4 * Millisecond;

    private const int MinDelay = 40 * Millisecond;
    private const int MaxDelay = 120 * Millisecond;
    private const int DelayStep = 20 * Millisecond;

    /// <summary>Number of samples that may wait in addition to the voice's delay. If there are more, quiet frames are left out.</summary>
    private const int ExtraWaiting = 30 * Millisecond;

    /// <summary>Number of waiting samples above which new frames are left out, even if they contain speech.</summary>
    private const int MaxWaiting = 250 * Millisecond;

    private const uint SpeechVolume = 30;

    /// <summary>If this many samples were always waiting while the voice was measured, its delay is longer than necessary.</summary>
    private const int UnneededWaiting = DelayStep + 20 * Millisecond;
    private const int MeasuredFrames = 500;

    private static readonly short[] Silence = new short[MaxDelay];

    private readonly Dictionary<long, VoiceDelay> delays = [];

    public void Play(long speaker, ReadOnlySpan<short> frame)
    {
        if (!delays.TryGetValue(speaker, out var voiceDelay)) delays[speaker] = voiceDelay = new VoiceDelay();
        var waiting = device.CountWaitingSamples(speaker);
        if (waiting < MinWaiting)
        {
            voiceDelay.Length = Math.Min(voiceDelay.Length + DelayStep, MaxDelay);
            voiceDelay.StartMeasurement();
            device.Play(speaker, Silence.AsSpan(0, voiceDelay.Length));
        }
        else if (waiting > MaxWaiting || (waiting > voiceDelay.Length + ExtraWaiting && VoiceCodec.GetVolume(frame) < SpeechVolume))
        {
            return;
        }
        else if (voiceDelay.AddMeasurement(waiting))
        {
            if (voiceDelay.LowestWaiting >= UnneededWaiting) voiceDelay.Length = Math.Max(voiceDelay.Length - DelayStep, MinDelay);
            voiceDelay.StartMeasurement();
        }
        device.Play(speaker, frame);
    }

    private sealed class VoiceDelay
    {
        private int frames;

        public int Length { get; set; } = MinDelay - DelayStep;

        /// <summary>The lowest number of waiting samples since the measurement began.</summary>
        public int LowestWaiting { get; private set; }

        public void StartMeasurement() => (frames, LowestWaiting) = (0, int.MaxValue);

        /// <returns>Whether the measurement is complete.</returns>
        public bool AddMeasurement(int waiting)
        {
            LowestWaiting = Math.Min(LowestWaiting, waiting);
            return ++frames > MeasuredFrames;
        }
    }
}
