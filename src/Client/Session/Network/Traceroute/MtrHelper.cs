using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Text.RegularExpressions;

namespace QuellTraceroute;

/// <summary>Checks whether texts are valid network addresses.</summary>
public static partial class MtrHelper
{
    /// <summary>Returns whether a text is the IP address of a single computer.</summary>
    public static bool IsValidIPAddress(string text)
    {
        if (!IPAddress.TryParse(text, out var address)) return false;
        if (address.AddressFamily == AddressFamily.InterNetworkV6) return text != "::0";
        return int.TryParse(text.Split('.')[0], NumberStyles.None, CultureInfo.InvariantCulture, out var first) && first is >= 1 and <= 223;
    }

    public static bool IsValidDomainName(string text) => text.Length <= 255 && DomainName().IsMatch(text);

    public static bool IsIPv6(string text) =>
        IPAddress.TryParse(text, out var address) && address.AddressFamily == AddressFamily.InterNetworkV6;

    [GeneratedRegex(
        @"\A(([a-z0-9]|[a-z0-9][a-z0-9-]{0,61}[a-z0-9])\.)+([a-z]{2}|aero|arpa|asia|biz|cat|com|coop|edu|gov|info|int|jobs"
        + @"|mil|mobi|museum|name|net|org|post|pro|tel|travel|xxx"
        + @"|aaa|abc|alibaba|alipay|anquan|aws|azure|bid|click|club|live|ltd|online|pub|red|ren"
        + @"|shop|site|store|tech|top|wang|wiki|win|xin|xyz)\z",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex DomainName();
}
