using System.Net;
using System.Text.RegularExpressions;

namespace Client;

/// <summary>The address of a park, in the form in which players share it, such as "192.168.1.5". It may include a port.</summary>
public sealed partial record ParkAddress(string Host, int Port = ServerInfo.DEFAULT_SERVER_PORT)
{
    /// <summary>The address from which the park's content can be downloaded.</summary>
    public string ContentServer => $"http://{Name}:{Port}/";

    /// <summary>The address for downloads from parks that run an earlier version of the game.</summary>
    public string OldContentServer => $"http://{Name}:{Port + 1}/";

    /// <summary>Whether the address only works within its own network.</summary>
    public bool IsLocalNetwork => IPAddress.TryParse(Host, out var address) && DefProto.AddressScope.IsLocalNetwork(address);

    private string Name => Host.Contains(':') ? $"[{Host}]" : Host;

    public override string ToString() => Port == ServerInfo.DEFAULT_SERVER_PORT ? Name : $"{Name}:{Port}";

    /// <summary>Returns the first park address in a friend's message, or null if there is none.</summary>
    public static ParkAddress? FindIn(string text)
    {
        // Replace the full-width characters and full stops of Chinese keyboards.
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

    /// <summary>
    /// Matches an IPv4 address, an IPv6 address or a host name. A host name without dots counts only if there is no other text.
    /// </summary>
    [GeneratedRegex(
        """
        ( (?<number> (?<![\d.]) \d+ (\.[ ]?\d+){3} (?!\.?\d) | (?<![\da-f:]) (?=[\da-f]*:[\da-f]*:) [\da-f:]+ (\.\d+){0,3} )
        | (?<name> ([a-z\d-]+\.)+ [a-z][a-z\d-]* | (?<=^|//) [a-z][a-z\d-]* (?=/?$|:\d+(?!\d|\.[ ]?\d)) ) )
        \]? ( \s*:\s* (?<port>\d+) )?
        """, RegexOptions.IgnoreCase | RegexOptions.IgnorePatternWhitespace | RegexOptions.ExplicitCapture)]
    private static partial Regex Pattern { get; }
}
