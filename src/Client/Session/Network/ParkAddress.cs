using System.Net;
using System.Text.RegularExpressions;

namespace Client;

/// <summary>Where a park is, as friends tell each other: "192.168.1.5", or with a port behind it.</summary>
public sealed partial record ParkAddress(string Host, int Port = ServerInfo.DEFAULT_SERVER_PORT)
{
    /// <summary>Where the park gives out its content.</summary>
    public string ContentServer => $"http://{Name}:{Port + 1}/";

    private string Name => Host.Contains(':') ? $"[{Host}]" : Host;

    public override string ToString() => Port == ServerInfo.DEFAULT_SERVER_PORT ? Name : $"{Name}:{Port}";

    /// <summary>Finds the first address in what a friend has sent, whatever words stand around it.</summary>
    /// <returns>None when there is none.</returns>
    public static ParkAddress? Read(string text)
    {
        // A Chinese keyboard writes wide letters, and its own full stop.
        var plain = text.Select(letter => letter is >= '！' and <= '～' ? (char)(letter - '！' + '!') : letter == '。' ? '.' : letter);
        foreach (Match found in Pattern.Matches(string.Concat(plain).Trim()))
        {
            var host = found.Groups["name"].Value.ToLowerInvariant();
            if (found.Groups["number"] is { Success: true } number)
            {
                if (!IPAddress.TryParse(number.Value.Replace(" ", ""), out var address)) continue;
                host = $"{address}";
            }
            if (found.Groups["port"] is not { Success: true } told) return new ParkAddress(host);
            if (ushort.TryParse(told.Value, out var port) && port is > 0 and < ushort.MaxValue) return new ParkAddress(host, port);
        }
        return null;
    }

    /// <summary>A number of the old kind or of the new one, or a name; one without dots is a name only when it stands alone.</summary>
    [GeneratedRegex(
        """
        ( (?<number> (?<![\d.]) \d+ (\.[ ]?\d+){3} (?!\.?\d) | (?<![\da-f:]) (?=[\da-f]*:[\da-f]*:) [\da-f:]+ (\.\d+){0,3} )
        | (?<name> ([a-z\d-]+\.)+ [a-z][a-z\d-]* | (?<=^|//) [a-z][a-z\d-]* (?=/?$|:\d+(?!\d|\.[ ]?\d)) ) )
        \]? ( \s*:\s* (?<port>\d+) )?
        """, RegexOptions.IgnoreCase | RegexOptions.IgnorePatternWhitespace | RegexOptions.ExplicitCapture)]
    private static partial Regex Pattern { get; }
}
