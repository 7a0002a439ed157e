using System.Buffers.Binary;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using DefProto;

namespace Server;

/// <summary>How others find this machine.</summary>
public static class ParkAddresses
{
    /// <summary>169.254</summary>
    private const uint SelfGiven = 0xA9FE;

    /// <summary>What friends need to come in, and what must be let through to them.</summary>
    public static string Describe(int port, int contentPort)
    {
        var (near, far) = Sort(Look());
        if (near.Count == 0) return "乐园已开放，但这台电脑还没有连上网络，朋友进不来。";
        var ways = !AddressScope.IsInner(near[0]) ? $"填 {Name(near, port)}。"
            : $"在同一个网络里填 {Name(near, port)}，\n在别处填路由器的公网地址，或内网穿透给的地址"
                + (far.Count > 0 ? $"，\n也可以试试 {Name(far, port)}。" : "。");
        return $"乐园已开放！朋友点“传送”，再点“去朋友的乐园”，\n{ways}\n进不来的话，请放行端口 {port} 和 {contentPort}。";
    }

    /// <summary>The address for friends in the same network, as they write it; none without a network.</summary>
    public static string? Name(int port) => Find() is [var first, ..] ? Name([first], port) : null;

    /// <summary>This machine's addresses in its own network.</summary>
    public static IReadOnlyList<IPAddress> Find() => Sort(Look()).Near;

    /// <summary>Tells the addresses for friends in the same network from those by which others may come.</summary>
    /// <param name="all">With the length of their network's part, and whether that network leads on to others.</param>
    public static (List<IPAddress> Near, List<IPAddress> Far) Sort(IReadOnlyList<(IPAddress Address, int Prefix, bool LeadsOn)> all)
    {
        var shared = all.Where(one => !IsAlone(one.Address, one.Prefix)).ToList();
        if (shared.Count == 0) shared = [.. all];
        var near = shared.Where(one => one.LeadsOn || !shared.Exists(other => other.LeadsOn)).Select(one => one.Address).ToList();
        if (near.Exists(IsUsual)) near.RemoveAll(address => !IsUsual(address));
        // Known everywhere, or in a network that friends have made for themselves. Of the new kind a machine has several for the same.
        var far = shared.Where(one => !AddressScope.IsInner(one.Address) || !one.LeadsOn && IsUsual(one.Address))
            .Select(one => one.Address).Except(near).DistinctBy(address => IsUsual(address) ? address : IPAddress.IPv6Any);
        return (near, [.. far]);
    }

    private static List<(IPAddress Address, int Prefix, bool LeadsOn)> Look() => [..
        from network in NetworkInterface.GetAllNetworkInterfaces()
        where network.OperationalStatus != OperationalStatus.Down && network.NetworkInterfaceType != NetworkInterfaceType.Loopback
        let properties = network.GetIPProperties()
        from own in properties.UnicastAddresses
        where !own.Address.IsIPv6LinkLocal && !IPAddress.IsLoopback(own.Address)
        select (own.Address, own.PrefixLength, properties.GatewayAddresses.Count > 0)];

    private static string Name(IEnumerable<IPAddress> addresses, int port) => string.Join(" 或 ", addresses.Select(address =>
        (IsUsual(address) ? $"{address}" : $"[{address}]") + (port == ParkServerOptions.UsualPort ? "" : $":{port}")));

    private static bool IsUsual(IPAddress address) => address.AddressFamily == AddressFamily.InterNetwork;

    /// <summary>
    /// Where this machine has the very first address, nobody else is but its own virtual machines, or its proxy; and where it had to give
    /// itself one, mostly nobody.
    /// </summary>
    private static bool IsAlone(IPAddress address, int prefix) =>
        IsUsual(address) && BinaryPrimitives.ReadUInt32BigEndian(address.GetAddressBytes()) is var number
            && (prefix < 31 && (number & (uint.MaxValue >> prefix)) == 1 || number >> 16 == SelfGiven);
}
