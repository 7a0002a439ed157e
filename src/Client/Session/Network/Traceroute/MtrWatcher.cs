using QuellTraceroute;

namespace Client;

/// <summary>Traces the network route to the server when a ping isn't answered.</summary>
public sealed class MtrWatcher
{
    /// <summary>Seconds to wait for a ping's answer before the route is traced.</summary>
    private const double MaxPingDur = 10;

    /// <summary>Minimum number of seconds between two traces.</summary>
    private const double MrtMaxDur = 300;

    private int? unansweredPing;
    private double lastPingTime;
    private double lastMrtTime = double.NegativeInfinity;

    /// <summary>Notes that a ping was sent. The first ping after the login is ignored.</summary>
    public void SendPing(int pingNumber, double now)
    {
        if (pingNumber < 2) return;
        unansweredPing ??= pingNumber;
        lastPingTime = now;
    }

    public void RecvPing(int pingNumber, double now)
    {
        if (pingNumber < 2) return;
        unansweredPing = null;
        lastPingTime = now;
    }

    public void Update(double now)
    {
        if (unansweredPing is not { } index || now - lastPingTime <= MaxPingDur) return;
        lastPingTime = now;
        if (now - lastMrtTime <= MrtMaxDur) return;
        lastMrtTime = now;
        TraceRoute(index);
    }

    private static void TraceRoute(int pingNumber)
    {
        if (PlatformCompatManager.Instance.IsPause || ServerInfo.Instance.GetServerHost() is not { Length: > 0 } host) return;
        Mtr.Instance.Detect(host, report => TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_HEART_MTR, ("pingIndex", pingNumber), ("mtrMsg", report)));
    }
}
