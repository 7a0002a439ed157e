using System.Text;

namespace Client;

/// <summary>Writes messages to the current world's log.</summary>
public static class LogUtil
{
    public static void LogDebug(string message) => World.Current.Log.Info(message);

    public static void LogDebug(string format, params object?[] args) => LogDebug(string.Format(format, args));

    public static void LogRelease(string message) => World.Current.Log.Info(message);

    public static void LogRelease(string format, params object?[] args) => LogRelease(string.Format(format, args));

    /// <summary>Logs an error, which is also reported to the host app. The message must never contain a token or a signature.</summary>
    public static void LogError(string message) => World.Current.Log.Error(message);

    public static string ConvertListToString<T>(IReadOnlyCollection<T>? list) => list is null ? "" : string.Join(", ", list);

    public static string ConvertMapToString(IEnumerable<KeyValuePair<string, string>> map)
    {
        var text = new StringBuilder();
        foreach (var (key, value) in map) text.Append(text.Length > 0 ? ", " : "").Append(key).Append(':').Append(value);
        return text.ToString();
    }
}
