using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Client;

/// <summary>Formats texts and numbers for players, and picks random items.</summary>
public static partial class Util
{
    private const int SecondsOfDay = 86400;

    /// <summary>Returns whether two numbers are equal to the given number of decimal places.</summary>
    public static bool FloatEquals(float a, float b, int decimals) => Math.Abs(a - b) < GetTolerance(decimals);

    public static bool Vector3Equals(Vector3 a, Vector3 b, int decimals) =>
        FloatEquals(a.X, b.X, decimals) && FloatEquals(a.Y, b.Y, decimals) && FloatEquals(a.Z, b.Z, decimals);

    public static bool StringIsEmpty(string? text) => string.IsNullOrEmpty(text);

    /// <summary>Returns whether a text consists only of Chinese characters, or is empty.</summary>
    public static bool IsChinese(string? text) =>
        string.IsNullOrWhiteSpace(text) || text.All(letter => letter is >= '\u4E00' and <= '\u9FBB');

    public static string GetTimeFormatString(int seconds) => $"{seconds / 3600:D2}:{seconds / 60 % 60:D2}:{seconds % 60:D2}";

    /// <summary>Describes a duration in words, using its two largest units.</summary>
    public static string GetTimeFormatWordString(int seconds)
    {
        var (days, hours, minutes) = (seconds / SecondsOfDay, seconds / 3600 % 24, seconds / 60 % 60);
        if (days > 0) return hours == 0 ? $"{days:D2}天" : $"{days:D2}天{hours:D2}小时";
        if (hours > 0) return $"{hours:D2}小时{minutes:D2}分";
        return minutes > 0 ? $"{minutes:D2}分{seconds % 60:D2}秒" : $"{Math.Max(seconds, 0):D2}秒";
    }

    /// <param name="pricePercent">The reduced price as a percentage of the full price.</param>
    public static string GetDiscountStr(int pricePercent) => $"{pricePercent / 10m:0.#}折";

    /// <param name="timestamp">Unix time in seconds.</param>
    public static string ConvertTimestampToString(long timestamp) =>
        World.Current.Time.ToLocal(DateTimeOffset.FromUnixTimeSeconds(timestamp)).ToString("yyyy.MM.dd");

    /// <param name="color">The colour as six hexadecimal digits.</param>
    public static string GetColorStr(string text, string color) => $"<color=#{color}>{text}</color>";

    /// <summary>Returns a text in which formatting tags have no effect. Use it for names and messages that players have written.</summary>
    public static string EscapeTags(string text) => text.Replace("<", "<\u2060");

    /// <summary>Formats a number as a gain in green or a loss in red.</summary>
    public static string GetColorNumStr(int number, bool win)
    {
        var gains = win || number > 0;
        return GetColorStr((gains ? "+" : "") + number.ToString(), gains ? "23E510" : "FF1F23");
    }

    public static string GetGiftStr() => HostAppInfo.Instance.client_type == "b" ? "积分" : "礼物币";

    /// <summary>Shortens a text to the given number of visible characters.</summary>
    /// <param name="replacement">What to append if the text was cut, such as "...".</param>
    public static string GetStringWithMaxLength(string? text, int length, string replacement)
    {
        if (string.IsNullOrWhiteSpace(text)) return "";
        var letters = new StringInfo(text);
        return letters.LengthInTextElements <= length ? text : letters.SubstringByTextElements(0, length) + replacement;
    }

    public static string GetAbbreviationName(string name, int limit) =>
        name.Length <= limit ? name : GetStringWithMaxLength(name, limit, "...");

    public static string GetFilePathWithoutExtension(string path) => path.LastIndexOf('.') is > 0 and var point ? path[..point] : path;

    public static string StringMD5(string? text) => string.IsNullOrEmpty(text) ? "" : MD5(Encoding.UTF8.GetBytes(text));

    public static string MD5(ReadOnlySpan<byte> data) => Convert.ToHexStringLower(System.Security.Cryptography.MD5.HashData(data));

    /// <exception cref="IOException">Thrown if the file can't be read.</exception>
    public static string FileMD5(string filePath)
    {
        using var file = File.OpenRead(filePath);
        return Convert.ToHexStringLower(System.Security.Cryptography.MD5.HashData(file));
    }

    /// <summary>Returns nine random digits that can't be predicted.</summary>
    public static string RandomDEC()
    {
        Span<byte> bytes = stackalloc byte[3];
        RandomNumberGenerator.Fill(bytes);
        return $"{bytes[0]:D3}{bytes[1]:D3}{bytes[2]:D3}";
    }

    /// <summary>Picks random items without repetition. If there are fewer than requested, all of them are returned.</summary>
    public static List<T> GetRandomElements<T>(IEnumerable<T>? list, int quantity)
    {
        var left = (list ?? []).ToArray();
        World.Current.Random.Shuffle(left);
        return [.. left.Take(quantity)];
    }

    public static Dictionary<TKey, TValue> GetRandomElements<TKey, TValue>(
        Dictionary<TKey, TValue>? map, int quantity) where TKey : notnull =>
        GetRandomElements((IEnumerable<KeyValuePair<TKey, TValue>>?)map, quantity).ToDictionary();

    private static float GetTolerance(int decimals) => decimals switch { 1 => 0.1f, 2 => 0.01f, 3 => 0.001f, 4 => 0.0001f, _ => 0.00001f };
}
