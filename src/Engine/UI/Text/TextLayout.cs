using System.Numerics;
using System.Text;
using SkiaSharp;

namespace Engine;

/// <summary>Text that is divided into lines and ready to be painted.</summary>
internal sealed partial class TextLayout : IDisposable
{
    private const float LineHeight = 1.3f;

    /// <summary>The maximum number of characters. More wouldn't fit on any screen, and arranging them would take seconds.</summary>
    private const int MostLetters = 20_000;

    /// <summary>Punctuation marks that can't begin a line. If possible, lines end right after one of them.</summary>
    private const string Marks = "，。！？、；：）》」』”’…,.!?;:)%";

    /// <summary>Characters that can't end a line.</summary>
    private const string Openings = "“‘「『《（【(";

    private readonly List<Run> runs = [];
    private readonly List<Line> lines = [];

    private readonly string text;
    private readonly float size;
    private readonly bool isBold;

    private TextLayout(string text, float size, bool isBold) => (this.text, this.size, this.isBold) = (text, size, isBold);

    public Vector2 Size { get; private set; }

    public float LineSize { get; private set; }

    /// <summary>Whether the end of the text was left out, because the text needs more lines than allowed.</summary>
    public bool IsCut { get; private set; }

    /// <summary>Divides text into lines.</summary>
    /// <param name="text">The text without tags.</param>
    /// <param name="colors">Where the colour changes, by index in the text. Null if the whole text has one colour.</param>
    /// <param name="isEven">Whether all lines should be about the same length.</param>
    /// <param name="mostLines">The maximum number of lines, or 0 for any number. Longer text ends with "…".</param>
    public static TextLayout Create(
        string text, float size, bool bold, float width, int mostLines, List<(int Start, Color? Color)>? colors, bool isEven = false)
    {
        if (text.Length > MostLetters) text = text[..MostLetters];
        var layout = new TextLayout(text, size, bold) { LineSize = size * LineHeight };
        var letters = MeasureLetters(text, size, bold);
        var start = 0;
        var lineWidth = width;
        while (start < letters.Count)
        {
            var (end, next) = (0, 0);
            if (isEven && (start == 0 || letters[start - 1].Rune.Value == '\n'))
            {
                if (mostLines == 0 || layout.lines.Count + 1 < mostLines) end = next = FindPunctuationBreak(letters, start, width);
                lineWidth = end > 0 ? width : FindEvenWidth(letters, start, width, mostLines);
            }
            if (end == 0) end = FindLineEnd(letters, start, lineWidth, out next);
            var isLast = mostLines > 0 && layout.lines.Count == mostLines - 1 && next < letters.Count;
            // The last line can end in the middle of a word, because "…" follows anyway.
            while (isLast && end < letters.Count && letters[end].Rune.Value != '\n') end++;
            layout.AddLine(letters, start, end, size, isLast ? width : float.PositiveInfinity, isLast, colors);
            layout.IsCut = isLast;
            if (isLast) break;
            start = next;
        }
        if (letters.Count == 0 || letters[^1].Rune.Value == '\n')
            layout.lines.Add(new Line(0, layout.runs.Count, layout.runs.Count, text.Length));
        layout.Size = new Vector2(layout.lines.Max(line => line.Width), layout.lines.Count * layout.LineSize);
        return layout;
    }

    /// <summary>Paints the text into a box. The origin is the upper left corner of the box, and y points down.</summary>
    public void Paint(SKCanvas canvas, Vector2 box, Vector2 align, SKPaint paint, SKColor color, bool useTagColors)
    {
        var top = (box.Y - Size.Y) * align.Y;
        foreach (var line in lines)
        {
            var x = (box.X - line.Width) * align.X;
            for (var i = line.First; i < line.End; i++)
            {
                var run = runs[i];
                paint.Color = useTagColors && run.Color is { } own ? own.ToSkia() : color;
                var foot = top + LineSize * 0.76f;
                if (run.Blob is { } blob) canvas.DrawText(blob, x + run.X, foot, paint);
                else run.Picture!.Paint(canvas, x + run.X, foot, size, paint);
            }
            top += LineSize;
        }
    }

    public void Dispose()
    {
        foreach (var run in runs) run.Blob?.Dispose();
        runs.Clear();
    }

    private static List<Letter> MeasureLetters(string text, float size, bool bold)
    {
        var letters = new List<Letter>(text.Length);
        var index = 0;
        Span<ushort> glyph = stackalloc ushort[1];
        Span<float> width = stackalloc float[1];
        SKFont? font = null;
        foreach (var rune in text.EnumerateRunes())
        {
            if (!Fonts.IsInvisible(rune.Value))
            {
                var face = Fonts.GetFontFor(rune.Value, bold);
                if (font is null || font.Typeface != face)
                {
                    font?.Dispose();
                    font = CreateFont(face, size);
                }
                glyph[0] = font.GetGlyph(rune.Value);
                var picture = Fonts.GetEmojiPicture(face, glyph[0]);
                if (picture is null) font.GetGlyphWidths(glyph, width, []);
                else width[0] = picture.Width * size;
                letters.Add(new Letter(rune, face, glyph[0], rune.Value == '\n' ? 0 : width[0], index, picture));
            }
            index += rune.Utf16SequenceLength;
        }
        font?.Dispose();
        return letters;
    }

    private static SKFont CreateFont(SKTypeface face, float size) => new(face, size) { Subpixel = true, Edging = SKFontEdging.Antialias };

    /// <summary>Returns the index after the punctuation mark that best divides a paragraph into two lines, or 0 if there is none.</summary>
    private static int FindPunctuationBreak(List<Letter> letters, int start, float width)
    {
        const float LeastShare = 0.3f;
        if (MeasureLines(letters, start, width).Lines != 2) return 0;
        var (whole, end) = (0f, start);
        for (; end < letters.Count && letters[end].Rune.Value != '\n'; end++) whole += letters[end].Width;
        var (best, found, first) = (LeastShare * whole, 0, 0f);
        for (var i = start + 1; i < end; i++)
        {
            first += letters[i - 1].Width;
            var (shorter, longer) = (MathF.Min(first, whole - first), MathF.Max(first, whole - first));
            if (longer > width || shorter <= best || !IsPunctuation(letters[i - 1].Rune.Value) || !CanBreakBefore(letters, i)) continue;
            (best, found) = (shorter, i);
        }
        return found;
    }

    /// <summary>
    /// Returns a line width at which the lines of a paragraph are about the same length. The number of lines stays the same.
    /// </summary>
    private static float FindEvenWidth(List<Letter> letters, int start, float width, int mostLines)
    {
        const int Steps = 32;
        var lines = MeasureLines(letters, start, width).Lines;
        if (lines == 1 || mostLines > 0 && lines > mostLines) return width;
        var narrowest = width;
        for (var i = 0; i < Steps; i++)
        {
            var tried = width * (Steps + i) / (2 * Steps);
            if (tried > narrowest * 1.25f) break;
            var (count, hasMarks) = MeasureLines(letters, start, tried);
            if (count > lines) continue;
            if (hasMarks) return tried;
            narrowest = MathF.Min(narrowest, tried);
        }
        return narrowest;
    }

    /// <summary>Returns how many lines a paragraph needs, and whether all except the last end with a space or a punctuation mark.</summary>
    private static (int Lines, bool HasMarks) MeasureLines(List<Letter> letters, int start, float width)
    {
        var hasMarks = true;
        for (var lines = 1; ; lines++)
        {
            var end = FindLineEnd(letters, start, width, out start);
            if (start == letters.Count || end < start) return (lines, hasMarks);
            var last = letters[start - 1].Rune.Value;
            hasMarks &= last == ' ' || IsPunctuation(last);
        }
    }

    private static bool IsPunctuation(int character) => character <= char.MaxValue && Marks.Contains((char)character);

    /// <summary>
    /// Returns the index where a line ends. English words aren't divided, but a Chinese line can end after almost any character.
    /// </summary>
    private static int FindLineEnd(List<Letter> letters, int start, float width, out int nextLineStart)
    {
        var used = 0f;
        var last = -1;
        for (var i = start; i < letters.Count; i++)
        {
            if (letters[i].Rune.Value == '\n')
            {
                nextLineStart = i + 1;
                return i;
            }
            if (i > start && CanBreakBefore(letters, i)) last = i;
            used += letters[i].Width;
            if (used <= width + 0.01f || i == start || letters[i].Rune.Value == ' ') continue;
            nextLineStart = last > start ? last : i;
            if (nextLineStart - start > 2 && LeavesSingleCharacter(letters, nextLineStart) && CanBreakBefore(letters, nextLineStart - 1))
                nextLineStart--;
            return nextLineStart;
        }
        nextLineStart = letters.Count;
        return nextLineStart;
    }

    /// <summary>Returns whether a line break at this index would leave a single Chinese character on the last line.</summary>
    private static bool LeavesSingleCharacter(List<Letter> letters, int breakIndex)
    {
        if (letters[breakIndex].Rune.Value < 0x2E80) return false;
        for (breakIndex++; breakIndex < letters.Count && letters[breakIndex].Rune.Value != '\n'; breakIndex++)
            if (CanBreakBefore(letters, breakIndex)) return false;
        return true;
    }

    private static bool CanBreakBefore(List<Letter> letters, int index)
    {
        var (before, letter) = (letters[index - 1].Rune.Value, letters[index].Rune.Value);
        if (IsPunctuation(letter) || before <= char.MaxValue && Openings.Contains((char)before)) return false;
        return before == ' ' || before >= 0x2E80 || letter >= 0x2E80;
    }

    private void AddLine(
        List<Letter> letters, int start, int end, float size, float width, bool isCut, List<(int Start, Color? Color)>? colors)
    {
        var first = runs.Count;
        var index = letters[start].Index;
        var x = 0f;
        if (isCut)
        {
            // Leave room for the "…", which shows that the text continues.
            using var font = CreateFont(Fonts.GetFontFor('…', false), size);
            var mark = new Letter(
                new Rune('…'), font.Typeface, font.GetGlyph('…'), font.MeasureText("…"), letters[Math.Min(end, letters.Count - 1)].Index);
            var room = width - mark.Width;
            var kept = start;
            for (var used = 0f; kept < end && (used += letters[kept].Width) <= room + 0.01f; kept++) { }
            letters = [.. letters[start..kept], mark];
            (start, end) = (0, letters.Count);
        }
        while (start < end)
        {
            if (letters[start].Picture is { } picture)
            {
                runs.Add(new Run(null, picture, x, null));
                x += letters[start++].Width;
                continue;
            }
            var color = GetColorAt(colors, letters[start].Index);
            var stop = start + 1;
            while (stop < end
                && letters[stop].Face == letters[start].Face
                && letters[stop].Picture is null
                && GetColorAt(colors, letters[stop].Index) == color)
                stop++;
            using var font = CreateFont(letters[start].Face, size);
            var glyphs = new ushort[stop - start];
            var places = new SKPoint[stop - start];
            var begin = x;
            for (var i = start; i < stop; i++)
            {
                glyphs[i - start] = letters[i].Glyph;
                places[i - start] = new SKPoint(x - begin, 0);
                x += letters[i].Width;
            }
            using var builder = new SKTextBlobBuilder();
            builder.AddPositionedRun(glyphs, font, places);
            if (builder.Build() is { } blob) runs.Add(new Run(blob, null, begin, color));
            start = stop;
        }
        lines.Add(new Line(x, first, runs.Count, index));
    }

    private static Color? GetColorAt(List<(int Start, Color? Color)>? colors, int index)
    {
        Color? color = null;
        if (colors is null) return color;
        foreach (var (start, next) in colors)
        {
            if (start > index) break;
            color = next;
        }
        return color;
    }

    private readonly record struct Letter(
        Rune Rune, SKTypeface Face, ushort Glyph, float Width, int Index, PictureFont.Letter? Picture = null);

    /// <summary>A group of letters that are painted together, or the picture of a single emoji.</summary>
    private readonly record struct Run(SKTextBlob? Blob, PictureFont.Letter? Picture, float X, Color? Color);

    private readonly record struct Line(float Width, int First, int End, int Start);
}
