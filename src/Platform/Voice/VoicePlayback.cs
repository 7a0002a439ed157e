namespace Platform;

/// <summary>Plays voices that arrive over the network, with a short delay to prevent gaps.</summary>
public sealed class VoicePlayback(IVoiceDevice device)
{
    private const int Millisecond = IVoiceDevice.Rate / 1000;

    /// <summary>If fewer samples than this are waiting, there may be a gap, so the voice's delay is increased.</summary>
    private const int MinWaiting = 4 * Millisecond;

    private const int MinDelay = 40 * Millisecond;
    private const int MaxDelay = 120 * Millisecond;
    private const int DelayStep = 20 * Millisecond;

    /// <summary>If the waiting samples exceed the voice's delay by more than this number, pauses are left out.</summary>
    private const int ExtraWaiting = 30 * Millisecond;

    /// <summary>Number of waiting samples above which new frames are left out, even if they contain speech.</summary>
    private const int MaxWaiting = 250 * Millisecond;

    private const uint SpeechVolume = 30;

    /// <summary>How much of a speaker's usual volume remains with each frame, if they have become quieter.</summary>
    private const float VolumeDecay = 0.999f;

    /// <summary>Frames with a lower volume are silence. A gap after them is a pause, not sound that is late.</summary>
    private const uint AudibleVolume = 10;

    /// <summary>If at least this many samples were always waiting, the voice's delay is shortened.</summary>
    private const int UnneededWaiting = DelayStep + 20 * Millisecond;
    private const int MeasuredFrames = 500;

    private static readonly short[] Silence = new short[MaxDelay];

    private readonly Dictionary<long, VoiceDelay> delays = [];

    public void Play(long speakerId, ReadOnlySpan<short> frame)
    {
        if (!delays.TryGetValue(speakerId, out var voiceDelay)) delays[speakerId] = voiceDelay = new VoiceDelay();
        var waiting = device.CountWaitingSamples(speakerId);
        var hasPaused = voiceDelay.WasSilent;
        var volume = VoiceCodec.GetVolume(frame);
        voiceDelay.WasSilent = volume < AudibleVolume;
        voiceDelay.UsualVolume = Math.Max(volume, voiceDelay.UsualVolume * VolumeDecay);
        var isPause = volume < Math.Min(SpeechVolume, voiceDelay.UsualVolume / 2);
        if (waiting < MinWaiting)
        {
            if (!hasPaused)
            {
                voiceDelay.Length = Math.Min(voiceDelay.Length + DelayStep, MaxDelay);
                voiceDelay.StartDelayMeasurement();
            }
            device.Play(speakerId, Silence.AsSpan(0, voiceDelay.Length));
        }
        else if (waiting > MaxWaiting || (waiting > voiceDelay.Length + ExtraWaiting && isPause))
        {
            return;
        }
        else if (voiceDelay.TryCompleteMeasurement(waiting))
        {
            if (voiceDelay.LowestWaiting >= UnneededWaiting) voiceDelay.Length = Math.Max(voiceDelay.Length - DelayStep, MinDelay);
            voiceDelay.StartDelayMeasurement();
        }
        device.Play(speakerId, frame);
    }

    private sealed class VoiceDelay
    {
        private int frames;

        public int Length { get; set; } = MinDelay;

        /// <summary>The volume of the loudest frame lately.</summary>
        public float UsualVolume { get; set; }

        /// <summary>Whether the latest frame was silent.</summary>
        public bool WasSilent { get; set; } = true;

        /// <summary>The lowest number of samples that were waiting to be played since the measurement began.</summary>
        public int LowestWaiting { get; private set; } = int.MaxValue;

        public void StartDelayMeasurement() => (frames, LowestWaiting) = (0, int.MaxValue);

        /// <summary>Adds a value to the measurement, and returns whether the measurement is complete.</summary>
        /// <param name="waitingSamples">The number of samples that are waiting to be played.</param>
        public bool TryCompleteMeasurement(int waitingSamples)
        {
            LowestWaiting = Math.Min(LowestWaiting, waitingSamples);
            return ++frames > MeasuredFrames;
        }
    }
}
