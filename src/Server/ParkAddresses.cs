using System.Buffers.Binary;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using DefProto;

namespace Server;

/// <summary>Finds the addresses at which friends can reach this computer.</summary>
public static class ParkAddresses
{
    /// <summary>The first two bytes of a self-assigned address, such as 169.254.10.20.</summary>
    private const uint SelfAssignedPrefix = 0xA9FE;

    /// <summary>Describes how friends can join, with the address to enter and the port to forward.</summary>
    public static string DescribeHowToJoin(int port)
    {
        var (near, far) = SplitAddresses(ListOwnAddresses());
        if (near.Count == 0) return "乐园已开放，但这台电脑还没有连上网络，朋友进不来。";
        var ways = !AddressScope.IsLocalNetwork(near[0]) ? $"填 {FormatAddress(near, port)}。\n进不来的话，请让防火墙放行端口 {port}。"
            : $"在同一个网络里填 {FormatAddress(near, port)}，\n在别处填路由器的公网地址，或内网穿透给的地址"
                + (far.Count > 0 ? $"，\n也可以试试 {FormatAddress(far, port)}。" : "。")
                + $"\n用公网地址，要先在路由器上转发端口 {port}。";
        return $"乐园已开放！朋友点“传送”，再点“去朋友的乐园”，\n{ways}";
    }

    /// <summary>Returns the address for friends on the same network, or null if this computer isn't connected to one.</summary>
    public static string? FormatLocalAddress(int port) => FindLocalAddresses() is [var first, ..] ? FormatAddress([first], port) : null;

    /// <summary>Returns an IPv6 address that may work for friends on other networks, or null if there is none.</summary>
    public static string? FormatIPv6Address(int port) =>
        SplitAddresses(ListOwnAddresses()).Far.Find(address => !IsIPv4(address)) is { } address ? FormatAddress([address], port) : null;

    /// <summary>Returns the addresses at which computers on the same network can reach this one.</summary>
    public static IReadOnlyList<IPAddress> FindLocalAddresses() => SplitAddresses(ListOwnAddresses()).Near;

    /// <summary>Separates addresses for the local network from those that may work elsewhere.</summary>
    /// <param name="addresses">Each address, with its prefix length in bits, and whether its network has a gateway.</param>
    public static (List<IPAddress> Near, List<IPAddress> Far) SplitAddresses(
        IReadOnlyList<(IPAddress Address, int Prefix, bool LeadsOn)> addresses)
    {
        var shared = addresses.Where(one => !IsProbablyUnreachable(one.Address, one.Prefix)).ToList();
        if (shared.Count == 0) shared = [.. addresses];
        var near = shared.Where(one => one.LeadsOn || !shared.Exists(other => other.LeadsOn)).Select(one => one.Address).ToList();
        if (near.Exists(IsIPv4)) near.RemoveAll(address => !IsIPv4(address));
        // Include private networks without a gateway, because they may be VPNs that friends share.
        var far = shared.Where(one => !AddressScope.IsLocalNetwork(one.Address) || !one.LeadsOn && IsIPv4(one.Address))
            .Select(one => one.Address).Except(near).DistinctBy(address => IsIPv4(address) ? address : IPAddress.IPv6Any);
        return (near, [.. far]);
    }

    private static List<(IPAddress Address, int Prefix, bool LeadsOn)> ListOwnAddresses() => [..
        from network in NetworkInterface.GetAllNetworkInterfaces()
        where network.OperationalStatus != OperationalStatus.Down && network.NetworkInterfaceType != NetworkInterfaceType.Loopback
        let properties = network.GetIPProperties()
        from own in properties.UnicastAddresses
        where !own.Address.IsIPv6LinkLocal && !IPAddress.IsLoopback(own.Address)
        select (own.Address, own.PrefixLength, properties.GatewayAddresses.Count > 0)];

    private static string FormatAddress(IEnumerable<IPAddress> addresses, int port) => string.Join(" 或 ", addresses.Select(address =>
        (IsIPv4(address) ? $"{address}" : $"[{address}]") + (port == ParkServerOptions.DefaultPort ? "" : $":{port}")));

    private static bool IsIPv4(IPAddress address) => address.AddressFamily == AddressFamily.InterNetwork;

    /// <summary>
    /// Returns whether other computers probably can't reach an address, for example because its network only connects virtual machines.
    /// </summary>
    private static bool IsProbablyUnreachable(IPAddress address, int prefixLength) =>
        IsIPv4(address) && BinaryPrimitives.ReadUInt32BigEndian(address.GetAddressBytes()) is var number
            && (prefixLength < 31 && (number & (uint.MaxValue >> prefixLength)) == 1 || number >> 16 == SelfAssignedPrefix);
}
