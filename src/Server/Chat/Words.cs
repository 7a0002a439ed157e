using System.Globalization;
using System.Text;

namespace Server;

/// <summary>What players write, as others get to read it.</summary>
internal static class Words
{
    private const int JoinsEmoji = 0x200D;

    /// <summary>They count as letters, and show nothing.</summary>
    private static readonly int[] Blanks = [0x115F, 0x1160, 0x2800, 0x3164, 0xFFA0];

    private static readonly string[] Forbidden = ["傻逼", "煞笔", "妈的", "去死", "滚蛋", "fuck"];

    /// <summary>Without what nobody sees, or what turns the words around it about. Empty when nothing else is left.</summary>
    public static string Clean(string text, bool hasLines = false)
    {
        var letters = text.EnumerateRunes().Where(letter => IsSound(letter) || (hasLines && letter.Value == '\n')).ToList();
        return letters.Exists(IsSeen) ? string.Concat(letters).Trim() : "";
    }

    public static bool IsForbidden(string text) =>
        Array.Exists(Forbidden, word => text.Contains(word, StringComparison.OrdinalIgnoreCase));

    private static bool IsSound(Rune letter) => letter.Value == JoinsEmoji
        || Rune.GetUnicodeCategory(letter) is not (UnicodeCategory.Control or UnicodeCategory.Format
            or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator);

    private static bool IsSeen(Rune letter) => !Blanks.Contains(letter.Value)
        && (Rune.IsLetterOrDigit(letter) || Rune.IsSymbol(letter) || Rune.IsPunctuation(letter));
}
