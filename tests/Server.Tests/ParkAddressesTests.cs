/*
 * Checks how ParkAddresses.SplitAddresses divides a machine's addresses between friends on the
 * same network (Near) and friends elsewhere (Far). Each row is text that the test turns into
 * tuples of address, prefix length and gateway mark. The expected lists are compared as joined
 * text, so their order counts too.
 */
using System.Net;

namespace Server.Tests;

public class ParkAddressesTests
{
    /// <param name="machineAddresses">The addresses of the owner's machine, including those of virtual machines, proxies and private
    /// networks. A plus marks those whose network has a gateway.</param>
    [Theory]
    [InlineData("+192.168.1.77/24", "192.168.1.77", "")]
    [InlineData("+192.168.1.77/24 +2409:8a00::5/64 +2409:8a00::6/64 +fd00::5/64", "192.168.1.77", "2409:8a00::5")]
    [InlineData("172.17.0.1/16 169.254.3.4/16 +198.18.0.1/30 10.147.17.20/24 +192.168.1.77/24", "192.168.1.77", "10.147.17.20")]
    [InlineData("10.0.0.5/24 10.0.1.5/24", "10.0.0.5 10.0.1.5", "")]
    [InlineData("+8.8.4.4/24", "8.8.4.4", "")]
    [InlineData("+fd00::5/64", "fd00::5", "")]
    [InlineData("192.168.137.1/24", "192.168.137.1", "")]
    [InlineData("", "", "")]
    public void Owner_gets_the_right_addresses_for_friends_nearby_and_elsewhere(
        string machineAddresses, string forFriendsNearby, string forFriendsElsewhere)
    {
        var machine = machineAddresses.Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(address => (Parts: address.TrimStart('+').Split('/'), LeadsOn: address[0] == '+'))
            .Select(address => (IPAddress.Parse(address.Parts[0]), int.Parse(address.Parts[1]), address.LeadsOn));
        var found = ParkAddresses.SplitAddresses([.. machine]);
        Assert.Equal((forFriendsNearby, forFriendsElsewhere), (string.Join(' ', found.Near), string.Join(' ', found.Far)));
    }
}
