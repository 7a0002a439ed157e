using System.Numerics;

namespace Engine;

/// <summary>Calculates the positions of individual letters, for the caret and for selected text.</summary>
internal sealed partial class TextLayout
{
    /// <summary>Returns the position of a letter's upper left corner in the text's box. Y points down.</summary>
    /// <param name="index">The letter's index in the text.</param>
    public Vector2 GetLetterPosition(int index, Vector2 box, Vector2 align)
    {
        var line = 0;
        while (line < lines.Count - 1 && lines[line + 1].Start <= index) line++;
        var x = (box.X - lines[line].Width) * align.X;
        foreach (var letter in MeasureLetters(text[lines[line].Start..index], size, isBold)) x += letter.Width;
        return new Vector2(x, (box.Y - Size.Y) * align.Y + line * LineSize);
    }

    /// <summary>Returns the index in the text that is nearest to a point in the text's box.</summary>
    public int GetIndexAt(Vector2 point, Vector2 box, Vector2 align)
    {
        var row = (int)MathF.Floor((point.Y - (box.Y - Size.Y) * align.Y) / LineSize);
        var line = Math.Clamp(row, 0, lines.Count - 1);
        var start = lines[line].Start;
        var end = line < lines.Count - 1 ? lines[line + 1].Start : text.Length;
        var x = (box.X - lines[line].Width) * align.X;
        foreach (var letter in MeasureLetters(text[start..end], size, isBold))
        {
            // Stop before a line break, because the index after it belongs to the next line.
            if (point.X < x + letter.Width / 2 || letter.Rune.Value == '\n') return start + letter.Index;
            x += letter.Width;
        }
        return line < lines.Count - 1 ? end - 1 : end;
    }
}
