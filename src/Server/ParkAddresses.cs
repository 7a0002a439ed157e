using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Server;

/// <summary>How others find this machine.</summary>
public static class ParkAddresses
{
    /// <summary>What friends need to come in, and what must be let through to them.</summary>
    public static string Describe(int port, int contentPort)
    {
        var addresses = Name(port);
        return addresses.Count == 0
            ? "乐园已开放，但这台电脑还没有连上网络，朋友进不来。"
            : $"乐园已开放。把地址发给朋友：\n{string.Join("\n或 ", addresses)}\n朋友点“传送”，再点“去朋友的乐园”，\n填上地址就能进来。\n"
                + $"如果进不来，请在防火墙和路由器里\n放行端口 {port} 和 {contentPort}，\n或者用内网穿透转发它们。";
    }

    /// <summary>This machine's addresses as friends write them.</summary>
    public static IReadOnlyList<string> Name(int port) => [.. Find().Select(address =>
        (address.AddressFamily == AddressFamily.InterNetworkV6 ? $"[{address}]" : $"{address}")
            + (port == ParkServerOptions.UsualPort ? "" : $":{port}"))];

    /// <summary>This machine's addresses in its networks. Those that lead on to others come alone, where there are any.</summary>
    public static IReadOnlyList<IPAddress> Find()
    {
        var networks = NetworkInterface.GetAllNetworkInterfaces()
            .Where(
                network =>
                    network.OperationalStatus != OperationalStatus.Down && network.NetworkInterfaceType != NetworkInterfaceType.Loopback)
            .Select(network => network.GetIPProperties()).ToList();
        var leading = networks.FindAll(network => network.GatewayAddresses.Count > 0);
        var all = (leading.Count > 0 ? leading : networks).SelectMany(
            network => network.UnicastAddresses).Select(unicast => unicast.Address)
            .Where(address => !address.IsIPv6LinkLocal && !IPAddress.IsLoopback(address)).ToList();
        var usual = all.FindAll(address => address.AddressFamily == AddressFamily.InterNetwork);
        return usual.Count > 0 ? usual : all;
    }
}
