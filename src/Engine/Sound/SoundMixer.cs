namespace Engine;

/// <summary>Mixes all sounds of a world into one stereo sound. The sound card requests the samples on its own thread.</summary>
public sealed class SoundMixer(int rate)
{
    /// <summary>A sound with fewer seconds left than this isn't cut off, because the sound card is slightly behind the game.</summary>
    private const float Tail = 0.25f;

    private readonly Lock gate = new();
    private readonly List<Voice> voices = [];
    private float[] own = new float[4096];

    /// <summary>Updates which sounds are being played, and how loud they are.</summary>
    public void UpdateSounds(Sounds sounds)
    {
        lock (gate)
        {
            foreach (var voice in voices) voice.IsOver |= !voice.IsNearEnd;
            foreach (var source in sounds.PlayingSources)
            {
                if (source.Clip is not { } clip) continue;
                if (FindVoice(source, clip) is not { } voice)
                    voices.Add(voice = new Voice(source, clip, rate) { LastVolume = source.HeardVolume });
                voice.IsOver = false;
                voice.Loops = source.IsLooping;
                voice.Volume = source.HeardVolume;
            }
            voices.RemoveAll(static voice => voice.IsOver);
        }
    }

    /// <summary>Adds the next samples of all sounds to the buffer. Left and right samples alternate.</summary>
    public void Mix(Span<float> buffer)
    {
        if (own.Length < buffer.Length) own = new float[buffer.Length];
        lock (gate)
            foreach (var voice in voices) voice.Add(buffer, own.AsSpan(0, buffer.Length), rate);
    }

    private Voice? FindVoice(SoundSource source, SoundClip clip)
    {
        foreach (var voice in voices)
            if (voice.Source == source && voice.Start == source.StartCount && voice.Clip == clip) return voice;
        return null;
    }

    private sealed class Voice(SoundSource source, SoundClip clip, int rate)
    {
        private readonly SoundStream stream = clip.Open(source.Time, rate);
        private float left = clip.Length - source.Time;

        public SoundSource Source => source;

        public SoundClip Clip => clip;

        public int Start { get; } = source.StartCount;

        public bool Loops
        {
            get => stream.Loops;
            set => stream.Loops = value;
        }

        public float Volume { get; set; }

        /// <summary>The volume of the last sample that was played. It changes gradually, because a sudden change would crackle.</summary>
        public float LastVolume { get; set; }

        public bool IsOver { get; set; }

        public bool IsNearEnd => !Loops && left is > 0 and < Tail;

        /// <param name="ownSamples">A buffer for the samples of this sound alone.</param>
        public void Add(Span<float> buffer, Span<float> ownSamples, int sampleRate)
        {
            // Most looping sounds in a large world are too far away to be heard. Skip them to save time.
            if (Volume == 0 && LastVolume == 0)
            {
                left -= buffer.Length / 2f / sampleRate;
                return;
            }
            if (!clip.IsReady) return;
            var count = stream.Read(ownSamples);
            var change = (Volume - LastVolume) / (buffer.Length / 2);
            var gain = clip.Gain;
            for (var i = 0; i + 1 < count; i += 2)
            {
                LastVolume += change;
                buffer[i] += ownSamples[i] * gain * LastVolume;
                buffer[i + 1] += ownSamples[i + 1] * gain * LastVolume;
            }
            left = count < ownSamples.Length ? 0 : left - count / 2f / sampleRate;
        }
    }
}
