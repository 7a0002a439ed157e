using System.Globalization;
using System.Text;

namespace Client;

/// <summary>Small operations that the whole game shares. It keeps no state.</summary>
public static partial class Util
{
    private const string Gain = "23E510";
    private const string Loss = "FF1F23";

    public static bool StringIsEmpty(string? text) => string.IsNullOrEmpty(text);

    /// <summary>Nothing but Chinese characters; a blank text counts as well.</summary>
    public static bool IsChinese(string? text) => string.IsNullOrWhiteSpace(text) || text.All(letter => letter is >= '\u4E00' and <= '\u9FBB');

    /// <summary>Hours, minutes and seconds with colons between them.</summary>
    public static string GetTimeFormatString(int seconds) => $"{seconds / 3600:D2}:{seconds / 60 % 60:D2}:{seconds % 60:D2}";

    /// <summary>A length of time in its two largest units.</summary>
    public static string GetTimeFormatWordString(int seconds)
    {
        var hours = seconds / 3600;
        if (seconds >= 86400) return hours % 24 == 0 ? $"{hours / 24:D2}天" : $"{hours / 24:D2}天{hours % 24:D2}小时";
        if (seconds >= 3600) return $"{hours:D2}小时{seconds / 60 % 60:D2}分";
        return seconds >= 60 ? $"{seconds / 60:D2}分{seconds % 60:D2}秒" : $"{Math.Max(seconds, 0):D2}秒";
    }

    /// <summary>The day on the device's calendar of a moment in Unix seconds.</summary>
    public static string ConvertTimestampToString(long seconds) =>
        World.Current.Time.ToLocal(DateTimeOffset.FromUnixTimeSeconds(seconds)).ToString("yyyy.MM.dd", CultureInfo.InvariantCulture);

    /// <param name="color">Six hexadecimal digits.</param>
    public static string GetColorStr(string text, string color) => $"<color=#{color}>{text}</color>";

    /// <summary>A gain in green with a plus before it, anything else in red.</summary>
    public static string GetColorNumStr(int number, bool isWin = false) =>
        number > 0 || isWin ? GetColorStr($"+{number}", Gain) : GetColorStr(number.ToString(), Loss);

    /// <summary>What gifts are paid with: business customers have points.</summary>
    public static string GetGiftStr() => HostAppInfo.Instance.client_type == "b" ? "积分" : "礼物币";

    /// <summary>The first letters of a text, as people count them: an emoji is one.</summary>
    /// <param name="replacement">Stands for what is left out.</param>
    public static string GetStringWithMaxLength(string? text, int length, string replacement)
    {
        if (string.IsNullOrWhiteSpace(text)) return "";
        var shortened = new StringBuilder();
        var letters = StringInfo.GetTextElementEnumerator(text);
        for (var count = 0; letters.MoveNext(); count++)
        {
            if (count == length) return shortened.Append(replacement).ToString();
            shortened.Append(letters.GetTextElement());
        }
        return shortened.ToString();
    }

    public static string GetAbbreviationName(string name, int limit) => name.Length <= limit ? name : GetStringWithMaxLength(name, limit, "...");

    public static string GetFilePathWithoutExtension(string path) => path.LastIndexOf('.') is > 0 and var point ? path[..point] : path;

    public static string FixPathWitPlatform(string path) => path;
}
