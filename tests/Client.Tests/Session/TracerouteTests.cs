using QuellTraceroute;

namespace Client.Tests.Session;

public sealed class TracerouteTests
{
    private readonly TestClient client = new();

    [Fact]
    public void An_unanswered_ping_has_the_way_to_the_server_looked_at_once_in_five_minutes()
    {
        using var _ = client;
        PlatformCompatManager.Instance.Init();
        client.Host.Pinger = Ping;
        ServerInfo.Instance.ServerHost = "10.9.9.9";
        ServerInfo.Instance.hasInit = true;
        var watcher = new MtrWatcher();
        watcher.SendPing(1, 0);
        watcher.Update(60);
        watcher.SendPing(2, 60);
        watcher.RecvPing(2, 61);
        watcher.Update(80);
        watcher.SendPing(3, 80);
        watcher.Update(90);
        client.Run();
        Assert.DoesNotContain(client.Host.Reports, IsLook);

        watcher.Update(90.1);
        WaitForLook(1);
        watcher.Update(389);
        watcher.Update(400);
        WaitForLook(2);

        var fields = client.Host.Reports.First(IsLook).Fields;
        Assert.Equal("3", fields["pingIndex"]);
        var lines = fields["mtrMsg"].Split('\n');
        Assert.Equal("From 192.168.0.7 To 10.9.9.9(10.9.9.9)", lines[0]);
        Assert.Equal(
            [
                "  #  DESTINATION            LOSS%       SENT    AVG(ms)   BEST(ms)   WRST(ms)        VAR",
                "  1  10.0.0.1                  20         10        2.5        1.5          4        0.5",
                "  2  *                          *          *          *          *          *          *",
                "  3  10.9.9.9                  20         10        2.5        1.5          4        0.5",
                "",
            ],
            lines[2..]);
    }

    [Theory]
    [InlineData("park.example.com", true)]
    [InlineData("a.b-c.shop", true)]
    [InlineData("10.0.0.1", true)]
    [InlineData("localhost", false)]
    [InlineData("224.0.0.1", false)]
    [InlineData("0.1.2.3", false)]
    [InlineData("-w.com", false)]
    [InlineData("a.com; rm", false)]
    public void Only_addresses_are_looked_for(string text, bool isOne)
    {
        using var _ = client;
        Assert.Equal(isOne, MtrHelper.IsValidIPAddress(text) || MtrHelper.IsValidDomainName(text));
    }

    private static bool IsLook((string Name, IReadOnlyDictionary<string, string> Fields) report) => report.Name == "ob_heart_mtr";

    /// <summary>Simulates the ping command. The server is three hops away, and the second hop doesn't answer.</summary>
    private static string Ping(string[] arguments)
    {
        if (arguments[0] != "-B")
            return "10 packets transmitted, 8 received, 20% packet loss, time 9012ms\nrtt min/avg/max/mdev = 1.5/2.5/4.0/0.5 ms\n";
        const string Head = "PING 10.9.9.9 (10.9.9.9) from 192.168.0.7 : 56(84) bytes of data.\n";
        return Head + arguments[4] switch
        {
            "1" => "From 10.0.0.1 icmp_seq=1 Time to live exceeded\n",
            "2" => "",
            _ => "64 bytes from 10.9.9.9: icmp_seq=1 ttl=62 time=2.61 ms\n",
        };
    }

    private void WaitForLook(int count) => client.RunUntil(() => client.Host.Reports.Count(IsLook) == count);
}
