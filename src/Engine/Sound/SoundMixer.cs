namespace Engine;

/// <summary>
/// Makes one stereo sound of all that plays in a world. The world tells it once a frame what there is; the device asks
/// for samples from a thread of its own, whenever it needs them.
/// </summary>
public sealed class SoundMixer(int rate)
{
    /// <summary>The device lags behind the world by less than this: what was so near its end is heard out.</summary>
    private const float Tail = 0.25f;

    private readonly Lock gate = new();
    private readonly List<Voice> voices = [];

    /// <summary>Takes over what plays now, and how loud.</summary>
    public void Follow(Sounds sounds)
    {
        lock (gate)
        {
            foreach (var voice in voices) voice.IsOver |= !voice.IsOnlyTail;
            foreach (var source in sounds.Playing)
            {
                if (source.Clip is not { } clip) continue;
                if (Find(source, clip) is not { } voice) voices.Add(voice = new Voice(source, clip) { Heard = source.HeardVolume });
                voice.IsOver = false;
                voice.Loops = source.IsLooping;
                voice.Volume = source.HeardVolume;
            }
            voices.RemoveAll(static voice => voice.IsOver);
        }
    }

    /// <summary>The next samples, left and right in turns.</summary>
    public void Mix(Span<float> into)
    {
        into.Clear();
        lock (gate)
            foreach (var voice in voices) voice.Add(into, rate);
        foreach (ref var sample in into) sample = Math.Clamp(sample, -1, 1);
    }

    private Voice? Find(SoundSource source, SoundClip clip)
    {
        foreach (var voice in voices)
            if (voice.Source == source && voice.Start == source.Starts && voice.Clip == clip) return voice;
        return null;
    }

    private sealed class Voice(SoundSource source, SoundClip clip)
    {
        private readonly int frames = clip.Samples.Length / clip.Channels;
        private double at = source.Time * clip.Rate;

        public SoundSource Source => source;

        public SoundClip Clip => clip;

        public int Start { get; } = source.Starts;

        public bool Loops { get; set; }

        public float Volume { get; set; }

        /// <summary>The volume at the end of the last samples: it changes softly, or it would crackle.</summary>
        public float Heard { get; set; }

        public bool IsOver { get; set; }

        public bool IsOnlyTail => !Loops && at < frames && frames - at < Tail * clip.Rate;

        public void Add(Span<float> into, int rate)
        {
            var samples = clip.Samples;
            var right = clip.Channels > 1 ? 1 : 0;
            var step = (double)clip.Rate / rate;
            var change = (Volume - Heard) / (into.Length / 2);
            for (var i = 0; i + 1 < into.Length; i += 2, at += step)
            {
                if (at >= frames)
                {
                    if (!Loops || frames == 0) return;
                    at %= frames;
                }
                var index = (int)at;
                var next = index + 1 < frames ? index + 1 : Loops ? 0 : index;
                var share = (float)(at - index);
                Heard += change;
                into[i] += (samples[index * clip.Channels] * (1 - share) + samples[next * clip.Channels] * share) * Heard;
                into[i + 1] += (samples[index * clip.Channels + right] * (1 - share) + samples[next * clip.Channels + right] * share) * Heard;
            }
        }
    }
}
