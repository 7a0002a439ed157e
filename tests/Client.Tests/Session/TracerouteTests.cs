/*
 * Checks when a missing ping answer makes MtrWatcher trace the route to the server, what the
 * report says, and which addresses may be traced at all. The times are passed in by hand, so
 * minutes go by at once, while the client must be run for a report to come out. SimulatePing
 * stands in for the ping command and supplies every number in the expected table.
 */
using QuellTraceroute;

namespace Client.Tests.Session;

public sealed class TracerouteTests
{
    private readonly TestClient client = new();

    [Fact]
    public void Unanswered_ping_starts_a_traceroute_at_most_every_five_minutes()
    {
        using var _ = client;
        PlatformCompatManager.Instance.Init();
        client.HostApp.PingHandler = SimulatePing;
        ServerInfo.Instance.ServerHost = "10.9.9.9";
        ServerInfo.Instance.hasInit = true;
        var watcher = new MtrWatcher();
        watcher.SendPing(1, 0);
        watcher.Update(60);
        watcher.SendPing(2, 60);
        watcher.RecvPing(2, 61);
        // Ping 2 was answered at 61, so it must not count as lost here.
        watcher.Update(80);
        watcher.SendPing(3, 80);
        // Exactly 10 seconds after ping 3 is still too early, and 10.1 seconds, below, is enough.
        watcher.Update(90);
        client.Run();
        Assert.DoesNotContain(client.HostApp.Reports, IsTraceReport);

        watcher.Update(90.1);
        WaitForTraceReports(1);
        // The first trace began at 90.1, so five minutes end at 390.1: 389 is too early for
        // another and 400 is not.
        watcher.Update(389);
        watcher.Update(400);
        WaitForTraceReports(2);

        var fields = client.HostApp.Reports.First(IsTraceReport).Fields;
        Assert.Equal("3", fields["pingIndex"]);
        var lines = fields["mtrMsg"].Split('\n');
        Assert.Equal("From 192.168.0.7 To 10.9.9.9(10.9.9.9)", lines[0]);
        // The summary of 10 sent and 8 received gives a loss of 20, and min/avg/max/mdev fill the
        // last four columns. Hop 2 never answers, so it shows stars, and the table ends at the hop
        // where the server itself answers.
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
    public void Only_valid_addresses_are_traced(string text, bool isValid)
    {
        using var _ = client;
        Assert.Equal(isValid, MtrHelper.IsValidIPAddress(text) || MtrHelper.IsValidDomainName(text));
    }

    private static bool IsTraceReport((string Name, IReadOnlyDictionary<string, string> Fields) report) => report.Name == "ob_heart_mtr";

    /// <summary>Simulates the ping command for a server behind two routers, one of which doesn't answer.</summary>
    private static string SimulatePing(string[] arguments)
    {
        // Calls without -B first get the statistics; the others look for the router at one hop.
        if (arguments[0] != "-B")
            return "10 packets transmitted, 8 received, 20% packet loss, time 9012ms\nrtt min/avg/max/mdev = 1.5/2.5/4.0/0.5 ms\n";
        const string Head = "PING 10.9.9.9 (10.9.9.9) from 192.168.0.7 : 56(84) bytes of data.\n";
        // The switch binds tighter than the plus, so Head precedes every answer, and hop 2 returns
        // Head alone.
        return Head + arguments[4] switch
        {
            "1" => "From 10.0.0.1 icmp_seq=1 Time to live exceeded\n",
            "2" => "",
            _ => "64 bytes from 10.9.9.9: icmp_seq=1 ttl=62 time=2.61 ms\n",
        };
    }

    private void WaitForTraceReports(int count) => client.RunUntil(() => client.HostApp.Reports.Count(IsTraceReport) == count);
}
