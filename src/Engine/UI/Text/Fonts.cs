using System.Collections.Concurrent;
using SkiaSharp;

namespace Engine;

/// <summary>
/// The fonts of this machine: a Chinese one, colour emoji, and whatever else a letter needs. The same for all worlds.
/// </summary>
public static class Fonts
{
    private static readonly string[] Wanted =
        ["Noto Sans CJK SC", "Noto Sans SC", "Microsoft YaHei", "PingFang SC", "Source Han Sans SC", "WenQuanYi Micro Hei"];

    private static readonly SKTypeface Normal = Find(SKFontStyleWeight.Medium);
    private static readonly SKTypeface Bold = Find(SKFontStyleWeight.Bold);
    private static readonly PictureFont? Emoji = PictureFont.Of(FindEmoji());
    private static readonly ConcurrentDictionary<(int Letter, bool Bold), SKTypeface> Faces = new();

    /// <summary>What letters and emoji look like here, in names: a picture drawn with others is out of date.</summary>
    public static string Names => $"{Normal.FamilyName}, {For('中', false).FamilyName}, {For(0x1F3A4, false).FamilyName}";

    /// <summary>Whether there is any font for the game's own texts.</summary>
    public static bool HaveChinese => Has(For('中', false), '中') is not null;

    /// <summary>The font that has a letter.</summary>
    internal static SKTypeface For(int letter, bool bold)
    {
        return Faces.GetOrAdd((letter, bold), static key =>
        {
            var usual = key.Bold ? Bold : Normal;
            if (IsEmoji(key.Letter) && Has(Emoji?.Face, key.Letter) is { } emoji) return emoji;
            return Has(usual, key.Letter) ?? Has(SKFontManager.Default.MatchCharacter(key.Letter), key.Letter) ?? usual;
        });
    }

    /// <summary>What is to be seen in place of a letter of a font; none for one that the system paints.</summary>
    internal static PictureFont.Letter? PictureOf(SKTypeface face, ushort glyph) => face == Emoji?.Face ? Emoji.Find(glyph) : null;

    /// <summary>Letters that only say how the one before is to look, or join emoji.</summary>
    internal static bool IsSilent(int letter) => letter is 0xFE0F or 0xFE0E or 0x200D;

    private static bool IsEmoji(int letter) =>
        letter is >= 0x1F000 or >= 0x2600 and < 0x27C0 or >= 0x2B00 and < 0x2C00 or 0x231A or 0x231B
            or >= 0x23E9 and < 0x2400 or 0x21A9 or 0x21AA or 0x2934 or 0x2935;

    private static SKTypeface? Has(SKTypeface? face, int letter)
    {
        if (face is null) return null;
        using var font = new SKFont(face);
        return font.ContainsGlyph(letter) ? face : null;
    }

    /// <summary>A game that was made for other machines brings its own along: theirs may lack some, or show others.</summary>
    private static SKTypeface? FindEmoji()
    {
        var own = Path.Combine(AppContext.BaseDirectory, "NotoColorEmoji.ttf");
        return File.Exists(own) ? SKTypeface.FromFile(own) : SKFontManager.Default.MatchFamily("Noto Color Emoji");
    }

    private static SKTypeface Find(SKFontStyleWeight weight)
    {
        var style = new SKFontStyle(weight, SKFontStyleWidth.Normal, SKFontStyleSlant.Upright);
        foreach (var name in Wanted)
        {
            var face = SKTypeface.FromFamilyName(name, style);
            if (face?.FamilyName == name) return face;
        }
        return SKFontManager.Default.MatchCharacter(null, style, null, '中') ?? SKTypeface.Default;
    }
}
