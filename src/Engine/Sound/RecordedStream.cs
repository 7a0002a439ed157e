/*
 * Fills buffers with left and right samples by stepping through the clip at a fractional frame
 * position, which carries over from one Read to the next. A mono clip goes to both sides.
 */
namespace Engine;

/// <summary>Plays the samples of a recorded sound at the sound card's sample rate.</summary>
internal sealed class RecordedStream(SoundClip clip, float from, int rate) : SoundStream
{
    private readonly int frames = clip.Samples.Length / clip.Channels;
    private double at = from * clip.Rate;

    public override int Read(Span<float> buffer)
    {
        var samples = clip.Samples;
        var right = clip.Channels > 1 ? 1 : 0;
        var step = (double)clip.Rate / rate;
        for (var i = 0; i + 1 < buffer.Length; i += 2, at += step)
        {
            if (at >= frames)
            {
                if (!Loops || frames == 0) return i;
                at %= frames;
            }
            var index = (int)at;
            // The last frame blends into the first when looping, otherwise into itself.
            var next = index + 1 < frames ? index + 1 : Loops ? 0 : index;
            // At position 1.5, frames 1 and 2 each count half.
            var share = (float)(at - index);
            buffer[i] = samples[index * clip.Channels] * (1 - share) + samples[next * clip.Channels] * share;
            buffer[i + 1] = samples[index * clip.Channels + right] * (1 - share) + samples[next * clip.Channels + right] * share;
        }
        return buffer.Length;
    }
}
