using System.Globalization;

namespace Engine;

/// <summary>
/// A melody. "F#4" is a note that lasts one beat, and "C4:1.5" lasts one and a half. "C4+E4+G4" is a chord, "-" is a rest, "x" is a
/// drumbeat, and "|" is a bar line. Any other word is the name of a phrase.
/// </summary>
internal sealed class SoundTune : SoundVoice
{
    private const string Steps = "C D EF G A B";

    public string Notes { get; set; } = "";

    /// <summary>Beats per minute.</summary>
    public float Tempo { get; set; }

    /// <summary>How long each note sounds, as a multiple of its written length. With a value above 1, notes overlap.</summary>
    public float Hold { get; set; } = 1;

    public override IEnumerable<SoundNote> CreateNotes(IReadOnlyDictionary<string, string> phrases, Action<string> reportError)
    {
        var at = At;
        foreach (var (chord, beats) in ParseNotes(Notes, phrases, reportError, 0))
        {
            var length = beats * 60 / Tempo;
            foreach (var pitch in chord) yield return new SoundNote(this, at, length * Hold, pitch, pitch);
            at += length;
        }
        // Add a silent note, so that a rest at the end counts towards the length of the sound.
        yield return new SoundNote(this, at, 0, 0, 0);
    }

    private static IEnumerable<(float[] Chord, float Beats)> ParseNotes(
        string notes, IReadOnlyDictionary<string, string> phrases, Action<string> reportError, int nestingDepth)
    {
        foreach (var word in notes.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries))
        {
            if (phrases.TryGetValue(word, out var phrase) && nestingDepth < 8)
            {
                foreach (var inner in ParseNotes(phrase, phrases, reportError, nestingDepth + 1)) yield return inner;
                continue;
            }
            if (word == "|") continue;
            var parts = word.Split(':');
            var beats = 1f;
            var fits = parts.Length == 1 || parts.Length == 2 && float.TryParse(parts[1], CultureInfo.InvariantCulture, out beats);
            float[] chord = parts[0] == "-" ? [] : [.. parts[0].Split('+').Select(GetFrequency)];
            if (fits && !chord.Contains(0)) yield return (chord, beats);
            else reportError($"\"{word}\" is neither a note nor a phrase.");
        }
    }

    /// <summary>Returns the frequency of a note in Hz, or 0 if the name isn't valid.</summary>
    private static float GetFrequency(string noteName)
    {
        if (noteName == "x") return 440;
        var step = noteName.Length is 2 or 3 && noteName[0] != ' ' ? Steps.IndexOf(noteName[0]) : -1;
        if (step < 0 || !char.IsDigit(noteName[^1]) || noteName.Length == 3 && noteName[1] != '#') return 0;
        return 440 * MathF.Pow(2, (step + noteName.Length - 2 - 9) / 12f + noteName[^1] - '4');
    }
}
