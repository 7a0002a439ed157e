using System.Collections.Concurrent;
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Server;

/// <summary>What players write: as others get to read it, and what it looks like.</summary>
public static class TextFilter
{
    private const int JoinsEmoji = 0x200D;

    /// <summary>Each line of the chat is held against hundreds of them: reading them anew each time would take a millisecond.</summary>
    private static readonly ConcurrentDictionary<string, Regex> Patterns = [];

    /// <summary>They count as letters, and show nothing.</summary>
    private static readonly int[] Blanks = [0x115F, 0x1160, 0x2800, 0x3164, 0xFFA0];

    /// <summary>
    /// Chinese has no spaces: these words also begin or end within others, as in 我妈妈的生日, 没妈的孩子 or 去死海. What then stands
    /// before or behind them is named here.
    /// </summary>
    private static readonly Regex Forbidden = Read(
        "傻逼|煞笔|(?<![妈爸我咱老大舅姑姨干奶宝])妈的(?!生日|孩子|味道|手艺)|去死(?![海亡党记磕守])|滚蛋(?!糕)|fuck");

    /// <summary>Without what nobody sees, or what turns the words around it about. Empty when nothing else is left.</summary>
    public static string Clean(string text, bool hasLines = false)
    {
        var letters = text.EnumerateRunes().Where(letter => IsSound(letter) || (hasLines && letter.Value == '\n')).ToList();
        return letters.Exists(IsSeen) ? string.Concat(letters).Trim() : "";
    }

    /// <summary>What of a name everybody sees: two that differ in nothing else are the same.</summary>
    public static string Seen(string name) => string.Concat(name.EnumerateRunes().Where(IsSeen)).ToUpperInvariant();

    /// <summary>Without letters that look like others, which people type.</summary>
    public static string Typed(string name) => string.Concat(name.EnumerateRunes().Where(letter =>
        letter.Value is not ((>= 0x2E80 and < 0x2FE0) or (>= 0xF900 and < 0xFB00) or (>= 0x2F800 and < 0x2FA20))));

    public static bool IsForbidden(string text) => Forbidden.IsMatch(text);

    /// <param name="pattern">One of the game's own: it is kept.</param>
    public static bool Matches(string text, string pattern) => Read(pattern).IsMatch(text);

    /// <summary>
    /// Where a group repeats, a text may be read in more ways than there are seconds in a year, while the whole park waits. There all ways
    /// are followed at once; that takes a third of a megabyte for each pattern, and allows neither look-ahead nor look-behind.
    /// </summary>
    internal static Regex Read(string pattern) => Patterns.GetOrAdd(pattern, static pattern => new Regex(
        pattern, RegexOptions.IgnoreCase | (Regex.IsMatch(pattern, @"\)[*+{]") ? RegexOptions.NonBacktracking : RegexOptions.None)));

    private static bool IsSound(Rune letter) => letter.Value == JoinsEmoji
        || Rune.GetUnicodeCategory(letter) is not (UnicodeCategory.Control or UnicodeCategory.Format
            or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator);

    private static bool IsSeen(Rune letter) => !Blanks.Contains(letter.Value)
        && (Rune.IsLetterOrDigit(letter) || Rune.IsSymbol(letter) || Rune.IsPunctuation(letter));
}
