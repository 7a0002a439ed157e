using System.Collections.Concurrent;
using System.Diagnostics;
using SkiaSharp;

namespace Engine;

/// <summary>The fonts for Chinese text, emoji and all other characters. All worlds share them.</summary>
public static class Fonts
{
    /// <summary>
    /// How many searches for characters may fail, plus one for each second. A search can take some milliseconds, so that messages full of
    /// characters that no font contains would otherwise freeze the game.
    /// </summary>
    private const int MaxFailedSearches = 200;

    private static readonly string[] PreferredFonts =
        ["Noto Sans CJK SC", "Noto Sans SC", "Microsoft YaHei", "PingFang SC", "Source Han Sans SC", "WenQuanYi Micro Hei"];

    private static readonly SKTypeface Normal = FindTextFont(SKFontStyleWeight.Medium);
    private static readonly SKTypeface Bold = FindTextFont(SKFontStyleWeight.Bold);
    private static readonly PictureFont? Emoji = PictureFont.TryCreate(FindEmojiFont());
    private static readonly ConcurrentDictionary<(int Letter, bool Bold), SKTypeface> Faces = new();

    /// <summary>The machine's other fonts that have been needed so far, by family name.</summary>
    private static readonly ConcurrentDictionary<string, SKTypeface> OtherFaces = new();
    private static readonly long Start = Stopwatch.GetTimestamp();
    private static int failedSearches;

    /// <summary>The names of the fonts for text and emoji. Pictures that contain text are packed again when the names change.</summary>
    public static string Names => $"{Normal.FamilyName}, {GetFontFor('中', false).FamilyName}, {GetFontFor(0x1F3A4, false).FamilyName}";

    /// <summary>Whether the machine has a font for Chinese, the language of the game.</summary>
    public static bool HasChineseFont => GetIfContains(GetFontFor('中', false), '中') is not null;

    /// <summary>Returns a font that contains the character, or the usual font if there is none.</summary>
    internal static SKTypeface GetFontFor(int character, bool isBold)
    {
        return Faces.GetOrAdd((character, isBold), static key =>
        {
            var usual = key.Bold ? Bold : Normal;
            if (IsEmoji(key.Letter) && GetIfContains(Emoji?.Face, key.Letter) is { } emoji) return emoji;
            return GetIfContains(usual, key.Letter) ?? FindOtherFace(key.Letter) ?? usual;
        });
    }

    /// <summary>Searches the machine's other fonts for a character. Returns null if none contains it.</summary>
    private static SKTypeface? FindOtherFace(int character)
    {
        if (OtherFaces.Values.FirstOrDefault(face => GetIfContains(face, character) is not null) is { } known) return known;
        if (failedSearches >= MaxFailedSearches + Stopwatch.GetElapsedTime(Start).TotalSeconds) return null;
        if (GetIfContains(SKFontManager.Default.MatchCharacter(character), character) is { } found)
            return OtherFaces.GetOrAdd(found.FamilyName, found);
        failedSearches++;
        return null;
    }

    /// <summary>Returns the picture of an emoji, or null for characters that the font library draws itself.</summary>
    internal static PictureFont.Letter? GetEmojiPicture(SKTypeface face, ushort glyph) =>
        face == Emoji?.Face ? Emoji.FindPicture(glyph) : null;

    /// <summary>Returns whether a character is invisible, because it only changes or joins the emoji beside it.</summary>
    internal static bool IsInvisible(int letter) => letter is 0xFE0F or 0xFE0E or 0x200D;

    private static bool IsEmoji(int letter) =>
        letter is >= 0x1F000 or >= 0x2600 and < 0x27C0 or >= 0x2B00 and < 0x2C00 or 0x231A or 0x231B
            or >= 0x23E9 and < 0x2400 or 0x21A9 or 0x21AA or 0x2934 or 0x2935;

    private static SKTypeface? GetIfContains(SKTypeface? face, int character)
    {
        if (face is null) return null;
        using var font = new SKFont(face);
        return font.ContainsGlyph(character) ? face : null;
    }

    /// <summary>Returns the emoji font that comes with the game, or the machine's own if there is none.</summary>
    private static SKTypeface? FindEmojiFont()
    {
        var own = Path.Combine(AppContext.BaseDirectory, "NotoColorEmoji.ttf");
        return File.Exists(own) ? SKTypeface.FromFile(own) : SKFontManager.Default.MatchFamily("Noto Color Emoji");
    }

    private static SKTypeface FindTextFont(SKFontStyleWeight weight)
    {
        var style = new SKFontStyle(weight, SKFontStyleWidth.Normal, SKFontStyleSlant.Upright);
        foreach (var name in PreferredFonts)
        {
            var face = SKTypeface.FromFamilyName(name, style);
            if (face?.FamilyName == name) return face;
        }
        return SKFontManager.Default.MatchCharacter(null, style, null, '中') ?? SKTypeface.Default;
    }
}
