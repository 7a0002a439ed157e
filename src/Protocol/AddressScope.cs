using System.Net;
using System.Net.Sockets;

namespace DefProto;

/// <summary>Distinguishes addresses in local networks from those on the internet.</summary>
public static class AddressScope
{
    /// <summary>The host name that clients use for encrypted connections to a server on their own computer.</summary>
    public const string LocalHostName = "inside";

    /// <summary>The address ranges of local networks.</summary>
    private static readonly IPNetwork[] LocalNetworks = Array.ConvertAll(
        ["10.0.0.0/8", "100.64.0.0/10", "169.254.0.0/16", "172.16.0.0/12", "192.168.0.0/16", "198.18.0.0/15"], IPNetwork.Parse);

    /// <summary>Returns whether an address only works within its own network.</summary>
    public static bool IsLocalNetwork(IPAddress address) => address.AddressFamily == AddressFamily.InterNetworkV6
        ? address.IsIPv6UniqueLocal || address.IsIPv6LinkLocal
        : Array.Exists(LocalNetworks, network => network.Contains(address));
}
