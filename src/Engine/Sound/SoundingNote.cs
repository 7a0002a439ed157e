namespace Engine;

/// <summary>A note of a synthesised sound while it is playing. It is a struct, so that the sound thread doesn't allocate memory.</summary>
internal struct SoundingNote
{
    private readonly SoundNote note;
    private readonly int rate;
    private readonly int count;
    private int at;
    private float phase;
    private float fading = 1;
    private float strike = 1;
    private float dullness;
    private float low, lower;
    private uint noise;

    /// <summary>Starts to play a note.</summary>
    /// <param name="skipped">The number of samples to skip if the note began earlier.</param>
    public SoundingNote(SoundNote note, int rate, int skipped)
    {
        this.note = note;
        this.rate = rate;
        count = (int)(note.Length * rate);
        // Use a different seed for each noise. Otherwise, two noises at the same time would be identical.
        noise = 12345 + (uint)(note.At * 1000) + (uint)(note.Voice.Cut * 77);
        if (skipped > 0) AddSamplesAndCheckIsSounding(new float[skipped * 2]);
    }

    /// <summary>Adds the note's next samples to the left and right channel of the buffer. Returns false if the note has ended.</summary>
    public bool AddSamplesAndCheckIsSounding(Span<float> buffer)
    {
        var voice = note.Voice;
        var wave = voice.Wave;
        var second = 1f / rate;
        var glide = (note.To - note.From) / note.Length;
        var cutGlide = ((voice.CutTo ?? voice.Cut) - voice.Cut) / note.Length;
        var fade = voice.Decay > 0 ? MathF.Exp(-second / voice.Decay) : 1;
        var ebb = MathF.Exp(-9 * second);
        var rise = 1 / MathF.Max(voice.Attack, 0.001f);
        var fall = 1 / MathF.Max(voice.Release, 0.001f);
        for (var i = 0; i + 1 < buffer.Length; i += 2, at++)
        {
            if (at >= count) return false;
            var time = at * second;
            var pitch = note.From + glide * time;
            if (voice.Vibrato > 0) pitch += voice.Vibrato * GetSine(time * 5.6f);
            phase += pitch * second;
            phase -= (int)phase;
            var value = wave switch
            {
                SoundWave.Sine => GetSine(phase),
                SoundWave.Triangle => MathF.Abs(phase * 4 - 2) - 1,
                SoundWave.Square => phase < 0.5f ? 0.6f : -0.6f,
                SoundWave.Saw => phase * 1.4f - 0.7f,
                SoundWave.Bell => GetSine(phase) * 0.7f + GetSine(phase * 3) * 0.3f * strike,
                _ => GetNextNoiseSample(),
            };
            strike *= ebb;
            if (voice.Cut > 0)
            {
                if (at % 16 == 0) dullness = 1 - MathF.Exp(-MathF.Tau * (voice.Cut + cutGlide * time) * second);
                low += (value - low) * dullness;
                lower += (low - lower) * dullness;
                value = lower;
            }
            fading *= fade;
            var shape = MathF.Min(MathF.Min(time * rise, (note.Length - time) * fall), 1);
            // Use the square root, so that the total volume stays the same when one noise fades into another.
            if (wave == SoundWave.Noise) shape = MathF.Sqrt(MathF.Max(shape, 0));
            value *= voice.Volume * shape * fading;
            buffer[i] += value;
            buffer[i + 1] += value;
        }
        return true;
    }

    /// <summary>Returns the approximate sine of a phase from 0 to 1. This is faster than MathF.Sin, and sounds the same.</summary>
    private static float GetSine(float phase)
    {
        phase += 0.25f;
        var x = 1 - MathF.Abs((phase - (int)phase) * 4 - 2);
        var square = x * x;
        return x * (1.5707903f - square * (0.6458928f - square * 0.0794343f));
    }

    private float GetNextNoiseSample()
    {
        noise = noise * 1664525 + 1013904223;
        return (int)noise / (float)int.MaxValue;
    }
}
