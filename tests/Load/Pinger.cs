using System.Diagnostics;
using DefProto;
using Platform;

namespace Load;

/// <summary>Measures how long the park server takes to answer a request.</summary>
internal static class Pinger
{
    /// <summary>Returns the response times in milliseconds, the shortest first.</summary>
    public static async Task<double[]> MeasureResponseTimes(int port, TimeSpan duration)
    {
        using var link = new GameLink(new TcpConnector(new KnownServers("")), TimeProvider.System);
        var (answers, isAsking, sent) = (new List<double>(), false, 0L);
        link.Connect("127.0.0.1", port);
        for (var begin = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(begin) < duration;)
        {
            link.DeliverMessages();
            if (link.IsConnected && !isAsking && Stopwatch.GetElapsedTime(sent) > TimeSpan.FromMilliseconds(20))
            {
                (isAsking, sent) = (true, Stopwatch.GetTimestamp());
                link.Request<SCPing>("gateway.connector.ping", new CSPing(), _ =>
                {
                    answers.Add(Stopwatch.GetElapsedTime(sent).TotalMilliseconds);
                    isAsking = false;
                });
            }
            await Task.Delay(1);
        }
        return [.. answers.Order()];
    }
}
