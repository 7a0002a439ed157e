/*
 * Turns a score into alternating left and right samples on demand. Read splits a request into
 * blocks that stop at the end of the score, and Play mixes each block from the notes still
 * sounding and those that begin within it. The position and the index of the next note carry over
 * between calls, which relies on the score's notes being sorted by start time.
 */
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Calculates the samples of a synthesised sound while it is playing, so that long music needs little memory.</summary>
internal sealed class SynthesizedStream : SoundStream
{
    private readonly SoundScore score;
    private readonly int rate;
    private readonly int frames;
    private readonly List<SoundingNote> sounding = new(16);
    private int next;
    private int at;

    public SynthesizedStream(SoundScore score, float from, int rate)
    {
        this.score = score;
        this.rate = rate;
        frames = (int)(score.Length * rate);
        // Also play the notes that began before the starting point and haven't ended yet.
        var start = (int)(from * rate);
        while (next < score.Notes.Count && score.Notes[next].At < from)
        {
            var note = score.Notes[next++];
            if (note.End > from) sounding.Add(new SoundingNote(note, rate, start - (int)(note.At * rate)));
        }
        at = start;
    }

    public override int Read(Span<float> buffer)
    {
        buffer.Clear();
        var done = 0;
        while (done < buffer.Length)
        {
            if (at >= frames)
            {
                // With zero frames, a looping sound would never add to done, and this loop would
                // not end.
                if (!Loops || frames == 0) return done;
                at = next = 0;
                if (!score.IsRound) sounding.Clear();
            }
            var count = Math.Min(buffer.Length / 2 - done / 2, frames - at);
            Play(buffer.Slice(done, count * 2));
            at += count;
            done += count * 2;
        }
        return done;
    }

    private void Play(Span<float> buffer)
    {
        // Going backwards keeps RemoveAt from skipping a note. The span reaches the struct inside
        // the list, whereas the indexer would return a copy and lose the note's progress.
        for (var i = sounding.Count - 1; i >= 0; i--)
            if (!CollectionsMarshal.AsSpan(sounding)[i].AddSamplesAndCheckIsSounding(buffer)) sounding.RemoveAt(i);
        var end = at + buffer.Length / 2;
        for (; next < score.Notes.Count && (int)(score.Notes[next].At * rate) is var start && start < end; next++)
        {
            var note = new SoundingNote(score.Notes[next], rate, 0);
            if (note.AddSamplesAndCheckIsSounding(buffer[((start - at) * 2)..])) sounding.Add(note);
        }
    }
}
