using System.Net;
using System.Net.Sockets;

namespace DefProto;

/// <summary>From where an address can be reached.</summary>
public static class AddressScope
{
    /// <summary>The server's name for whoever connects on its own machine.</summary>
    public const string Inside = "inside";

    /// <summary>Homes, firms, and whole districts behind one address use these again and again.</summary>
    private static readonly IPNetwork[] Inner = Array.ConvertAll(
        ["10.0.0.0/8", "100.64.0.0/10", "169.254.0.0/16", "172.16.0.0/12", "192.168.0.0/16", "198.18.0.0/15"], IPNetwork.Parse);

    /// <summary>It means something in its own network alone.</summary>
    public static bool IsInner(IPAddress address) => address.AddressFamily == AddressFamily.InterNetworkV6
        ? address.IsIPv6UniqueLocal || address.IsIPv6LinkLocal
        : Array.Exists(Inner, network => network.Contains(address));
}
