/*
 * Renders a score piece by piece, each Read continuing where the previous one stopped. The
 * constructor moves to the starting point, Read handles looping and the end of the score, and Play
 * adds notes to the cleared buffer. Notes enter the sounding list when their start is reached, and
 * leave it when AddTo returns false.
 */
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Calculates the samples of a synthesised sound while it is playing, so that long music needs little memory.</summary>
internal sealed class WrittenStream : SoundStream
{
    private readonly SoundScore score;
    private readonly int rate;
    private readonly int frames;
    private readonly List<SoundingNote> sounding = new(16);
    private int next;
    private int at;

    public WrittenStream(SoundScore score, float from, int rate)
    {
        this.score = score;
        this.rate = rate;
        frames = (int)(score.Length * rate);
        // Also play the notes that began before the starting point and haven't ended yet.
        var start = (int)(from * rate);
        while (next < score.Notes.Count && score.Notes[next].At < from)
        {
            var note = score.Notes[next++];
            // At a rate of 32000, starting from 2 s with a note at 1.5 s skips 64000 - 48000 =
            // 16000 frames of that note.
            if (note.End > from) sounding.Add(new SoundingNote(note, rate, start - (int)(note.At * rate)));
        }
        at = start;
    }

    public override int Read(Span<float> into)
    {
        into.Clear();
        var done = 0;
        while (done < into.Length)
        {
            if (at >= frames)
            {
                if (!Loops || frames == 0) return done;
                at = next = 0;
                if (!score.IsRound) sounding.Clear();
            }
            var count = Math.Min(into.Length / 2 - done / 2, frames - at);
            Play(into.Slice(done, count * 2));
            at += count;
            done += count * 2;
        }
        return done;
    }

    private void Play(Span<float> into)
    {
        for (var i = sounding.Count - 1; i >= 0; i--)
            if (!CollectionsMarshal.AsSpan(sounding)[i].AddTo(into)) sounding.RemoveAt(i);
        var end = at + into.Length / 2;
        for (; next < score.Notes.Count && (int)(score.Notes[next].At * rate) is var start && start < end; next++)
        {
            var note = new SoundingNote(score.Notes[next], rate, 0);
            // Each frame takes two floats, so with at = 1000 and start = 1100 the note begins at
            // index 200 of this block.
            if (note.AddTo(into[((start - at) * 2)..])) sounding.Add(note);
        }
    }
}
