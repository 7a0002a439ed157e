using System.Globalization;
using System.Text;

namespace QuellTraceroute;

/// <summary>Measures the network route to a server, hop by hop.</summary>
/// <param name="ping">Runs the system's ping command, and returns its output.</param>
public sealed class Arg(string addr, string ip, DateTime startTime, Func<string[], string> ping)
{
    private const int Ttl_TimeOut = 4;
    private const int Ping_TimeOut = 15;
    private const int MaxHop = 32;

    private readonly Lock gate = new();
    private readonly MtrResultItem[] MtrResultList = [.. Enumerable.Range(0, MaxHop).Select(_ => new MtrResultItem())];
    private bool isComplete;

    /// <summary>The number of the hop that is the server itself, or 0 if it isn't known yet.</summary>
    private volatile int hop;

    /// <summary>
    /// Measures some of the hops, so that several threads can share the work. Returns true if this completes the whole measurement.
    /// </summary>
    /// <param name="firstHop">The number of the first hop to measure.</param>
    /// <param name="step">The difference between the numbers of the measured hops.</param>
    public bool TraceHops(int firstHop, int step, CancellationToken cancel)
    {
        for (var hopNumber = firstHop; hopNumber <= MaxHop && !cancel.IsCancellationRequested; hopNumber += step)
        {
            var item = MtrResultList[hopNumber - 1];
            if (hop == 0 || hopNumber <= hop) Tracer(hopNumber, item);
            if (CheckResult(item)) return true;
        }
        return false;
    }

    public string ToMsg(DateTime endTime)
    {
        var source = MtrResultList.Select(item => item.SrcIp).FirstOrDefault(MtrHelper.IsValidIPAddress) ?? "";
        var text = new StringBuilder(
            $"From {source} To {ip}({addr})\nBeginTime:{startTime:yyyyMMdd-HHmmss}, EndTime:{endTime:yyyyMMdd-HHmmss}\n");
        Add("#", "DESTINATION", "LOSS%", "SENT", "AVG(ms)", "BEST(ms)", "WRST(ms)", "VAR");
        foreach (var item in MtrResultList.Take(hop > 0 ? hop : MaxHop))
        {
            Add(
                item.Hop == 0 ? "?" : item.Hop.ToString(), item.TtlIp.Length == 0 ? "*" : item.TtlIp,
                Number(item.Loss), Number(item.Sent), Number(item.Avg), Number(item.Best), Number(item.Wrst), Number(item.Var));
        }
        return text.ToString();

        void Add(params string[] columns) => text.Append(string.Format(
            CultureInfo.InvariantCulture, "{0,3}  {1,-17} {2,10} {3,10} {4,10} {5,10} {6,10} {7,10}\n", columns));

        static string Number(float value) => value == -1 ? "*" : value.ToString();
    }

    private static float Float(string text) => float.Parse(text);

    private void Tracer(int hopNumber, MtrResultItem item)
    {
        item.Hop = hopNumber;
        PingIpByHop(hopNumber, item);
        if (item.TtlIp.Length == 0) return;
        lock (gate)
        {
            if (item.TtlIp == ip && (hop == 0 || hop > hopNumber)) hop = hopNumber;
        }
        if (hop == 0 || hopNumber <= hop) PingIp(item);
    }

    /// <summary>Finds the address of one hop on the route, by sending packets that expire there.</summary>
    private void PingIpByHop(int hopNumber, MtrResultItem item)
    {
        foreach (var line in GetPingOutput("-B", "-c", "3", "-t", hopNumber.ToString(), "-w", Ttl_TimeOut.ToString(), ip))
        {
            if (item.SrcIp.Length == 0
                && line.StartsWith("PING", StringComparison.Ordinal)
                && line.Contains("bytes of data", StringComparison.Ordinal))
                item.SrcIp = AddressIn(line.Replace("from", ":", StringComparison.Ordinal), 1);
            if (item.TtlIp.Length == 0
                && line.StartsWith("From", StringComparison.Ordinal)
                && line.Contains("Time to live exceeded", StringComparison.Ordinal))
                item.TtlIp = AddressIn(line["From".Length..].Replace(" icmp_seq", ":", StringComparison.Ordinal), 0);
            if (item.TtlIp.Length == 0
                && line.Contains("bytes from", StringComparison.Ordinal)
                && line.Contains("icmp_seq=", StringComparison.Ordinal)
                && line.Contains("ttl=", StringComparison.Ordinal))
                item.TtlIp = AddressIn(line.Replace("bytes from", ":", StringComparison.Ordinal), 1);
        }

        // Some versions of ping write the host name first, and then the address in brackets.
        static string AddressIn(string line, int part)
        {
            var text = line.Split(':').ElementAtOrDefault(part)?.Trim() ?? "";
            if (text.EndsWith(')')) text = text[(text.LastIndexOf('(') + 1)..^1];
            text = text.Split(' ')[0];
            return MtrHelper.IsValidIPAddress(text) ? text : "";
        }
    }

    /// <summary>Measures the response times and the packet loss of one hop on the route.</summary>
    private void PingIp(MtrResultItem item)
    {
        try
        {
            foreach (var line in GetPingOutput("-c", "10", "-w", Ping_TimeOut.ToString(), item.TtlIp))
            {
                if (line.Contains("min/avg/max/mdev", StringComparison.Ordinal))
                {
                    var times = line.Split('=')[1].Replace("ms", "", StringComparison.Ordinal).Trim().Split('/');
                    (item.Best, item.Avg, item.Wrst, item.Var) = (Float(times[0]), Float(times[1]), Float(times[2]), Float(times[3]));
                }
                else if (line.Contains("packets transmitted", StringComparison.Ordinal)
                    && line.Contains("packet loss", StringComparison.Ordinal))
                {
                    var counts = line.Split(',');
                    item.Sent = int.Parse(counts[0].Replace("packets transmitted", "", StringComparison.Ordinal));
                    var loss = Array.Find(counts, part => part.Contains("packet loss", StringComparison.Ordinal))!;
                    item.Loss = Float(loss[..loss.IndexOf('%', StringComparison.Ordinal)]);
                }
            }
        }
        catch (Exception odd) when (odd is FormatException or IndexOutOfRangeException or ArgumentOutOfRangeException)
        {
            // Some versions of ping print their results differently. Keep the values that could be read.
        }
    }

    private IEnumerable<string> GetPingOutput(params string[] arguments)
    {
        try
        {
            return ping(arguments).Split('\n', StringSplitOptions.TrimEntries);
        }
        catch (Exception failure) when (failure is IOException or System.ComponentModel.Win32Exception or InvalidOperationException)
        {
            return [];
        }
    }

    /// <summary>Marks a hop as measured. Returns true once, when all hops up to the server have been measured.</summary>
    private bool CheckResult(MtrResultItem item)
    {
        lock (gate)
        {
            item.Finish = true;
            if (isComplete || !MtrResultList.Take(hop > 0 ? hop : MaxHop).All(one => one.Finish)) return false;
            return isComplete = true;
        }
    }
}
