namespace Client;

/// <summary>Where a park is, as friends tell each other: "192.168.1.5", or with a port behind it.</summary>
public sealed record ParkAddress(string Host, int Port = ServerInfo.DEFAULT_SERVER_PORT)
{
    /// <summary>Where the park gives out its content.</summary>
    public string ContentServer => $"http://{Name}:{Port + 1}/";

    private string Name => Host.Contains(':') ? $"[{Host}]" : Host;

    public override string ToString() => Port == ServerInfo.DEFAULT_SERVER_PORT ? Name : $"{Name}:{Port}";

    /// <returns>None when that is no address.</returns>
    public static ParkAddress? Read(string text)
    {
        // A Chinese keyboard writes wide letters, and its own full stop.
        var plain = text.Select(letter => letter is >= '！' and <= '～' ? (char)(letter - '！' + '!') : letter == '。' ? '.' : letter);
        return Uri.TryCreate($"park://{string.Concat(plain).Trim()}", UriKind.Absolute, out var uri)
            && uri is { Host.Length: > 0, PathAndQuery: "/" or "" }
            ? new ParkAddress(uri.Host.Trim('[', ']'), uri.Port > 0 ? uri.Port : ServerInfo.DEFAULT_SERVER_PORT)
            : null;
    }
}
