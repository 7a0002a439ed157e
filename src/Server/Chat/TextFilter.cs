using System.Collections.Concurrent;
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Server;

/// <summary>Cleans and checks the texts that players write, such as names and chat messages.</summary>
public static class TextFilter
{
    private const int ZeroWidthJoiner = 0x200D;

    /// <summary>
    /// Capital letters and signs, each followed by a more common one that looks the same. L is one of them, because l looks like I.
    /// </summary>
    private const string Lookalikes = "LIӀIꓲIⵏIꓝFϜFー一㬵胶АAВBЕEЅSІIЈJКKМMНHОOРPСCТTУYХXԚQԜWҺHԀDΑAΒBΕEΖZΗHΙIΚKΜMΝNΟOΡPΤTΥYΧX";

    /// <summary>Compiled patterns. They are kept, because each chat message is compared with hundreds of them.</summary>
    private static readonly ConcurrentDictionary<string, Regex> Patterns = [];

    /// <summary>Invisible characters that Unicode classifies as letters or symbols.</summary>
    private static readonly int[] InvisibleLetters = [0x115F, 0x1160, 0x2800, 0x3164, 0xFFA0, 0xFFFC];

    /// <summary>Forbidden words. The lookarounds allow harmless phrases that contain them, such as 去死海, "go to the Dead Sea".</summary>
    private static readonly Regex Forbidden = GetRegex(
        "傻逼|煞笔|(?<![妈爸我咱老大舅姑姨干奶宝])妈的(?!生日|孩子|味道|手艺)|去死(?![海亡党记磕守])|滚蛋(?!糕)|fuck");

    /// <summary>
    /// Removes control characters, such as those that reverse the direction of the text. Returns an empty string if nothing visible is
    /// left.
    /// </summary>
    public static string Clean(string text, bool keepLineBreaks = false)
    {
        var letters = text.EnumerateRunes().Where(letter => IsAllowedCharacter(letter) || (keepLineBreaks && letter.Value == '\n'))
            .ToList();
        return letters.Exists(IsVisibleCharacter) ? string.Concat(letters).Trim() : "";
    }

    /// <summary>
    /// Returns the visible characters of a name as plain capital letters, so that two names that look the same are equal.
    /// </summary>
    public static string NormalizeForComparison(string name) =>
        string.Concat(name.EnumerateRunes().Where(IsVisibleCharacter).Select(GetPlainLetter));

    /// <summary>
    /// Returns the plain capital letter that looks like the given one. String.Normalize would have no effect here, because the project uses
    /// the invariant culture.
    /// </summary>
    private static Rune GetPlainLetter(Rune letter)
    {
        var plain = letter.Value switch
        {
            // Full-width characters
            >= 0xFF01 and <= 0xFF5E and var wide => wide - 0xFF01 + '!',
            // Letters in circles
            >= 0x24B6 and <= 0x24E9 and var circled => 'A' + (circled - 0x24B6) % 26,
            // Mathematical letters and digits in various styles, such as bold
            >= 0x1D400 and <= 0x1D6A3 and var styled => 'A' + (styled - 0x1D400) % 26,
            >= 0x1D7CE and <= 0x1D7FF and var styled => '0' + (styled - 0x1D7CE) % 10,
            // Letters in squares and on dark backgrounds
            >= 0x1F130 and <= 0x1F189 and var boxed when (boxed - 0x1F130) % 32 < 26 => 'A' + (boxed - 0x1F130) % 32,
            var other => other,
        };
        var capital = Rune.ToUpperInvariant(new Rune(plain));
        var place = capital.IsBmp ? Lookalikes.IndexOf((char)capital.Value) : -1;
        return place >= 0 && place % 2 == 0 ? new Rune(Lookalikes[place + 1]) : capital;
    }

    /// <summary>
    /// Removes rare characters that look the same as common Chinese ones, so that players can't imitate each other's names.
    /// </summary>
    public static string RemoveLookalikes(string name) => string.Concat(name.EnumerateRunes().Where(letter =>
        letter.Value is not ((>= 0x2E80 and < 0x2FE0) or (>= 0xF900 and < 0xFB00) or (>= 0x2F800 and < 0x2FA20))));

    /// <summary>Returns whether a text contains a forbidden word. Signs that nobody sees between its letters make no difference.</summary>
    public static bool ContainsForbiddenWord(string text) => Forbidden.IsMatch(string.Concat(text.EnumerateRunes().Where(
        letter => letter.Value != ZeroWidthJoiner && Rune.GetUnicodeCategory(letter) != UnicodeCategory.NonSpacingMark)));

    /// <param name="pattern">Must not contain text from players, because each pattern stays in memory.</param>
    public static bool Matches(string text, string pattern) => GetRegex(pattern).IsMatch(text);

    /// <summary>
    /// Returns a compiled pattern. Patterns with repeated groups don't use backtracking, because a malicious text could otherwise block the
    /// server.
    /// </summary>
    internal static Regex GetRegex(string pattern) => Patterns.GetOrAdd(pattern, static pattern => new Regex(
        pattern, RegexOptions.IgnoreCase | (Regex.IsMatch(pattern, @"\)[*+{]") ? RegexOptions.NonBacktracking : RegexOptions.None)));

    private static bool IsAllowedCharacter(Rune letter) => letter.Value == ZeroWidthJoiner
        || (!InvisibleLetters.Contains(letter.Value)
            && Rune.GetUnicodeCategory(letter) is not (UnicodeCategory.Control or UnicodeCategory.Format
                or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator));

    private static bool IsVisibleCharacter(Rune letter) => !InvisibleLetters.Contains(letter.Value)
        && (Rune.IsLetterOrDigit(letter) || Rune.IsSymbol(letter) || Rune.IsPunctuation(letter));
}
