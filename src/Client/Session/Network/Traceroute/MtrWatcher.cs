using QuellTraceroute;

namespace Client;

/// <summary>Has the way to the server traced when a ping stays without an answer.</summary>
public sealed class MtrWatcher
{
    /// <summary>Seconds without any news of pings after which it is time to look.</summary>
    private const double MaxPingDur = 10;

    /// <summary>Seconds from one look to the next.</summary>
    private const double MrtMaxDur = 300;

    private int? unanswered;
    private double lastMark;
    private double lastMrtTime = double.NegativeInfinity;

    /// <summary>A ping goes out. The first one of a session is still part of the login.</summary>
    public void SendPing(int index, double now)
    {
        if (index < 2) return;
        unanswered ??= index;
        lastMark = now;
    }

    public void RecvPing(int index, double now)
    {
        if (index < 2) return;
        unanswered = null;
        lastMark = now;
    }

    public void Update(double now)
    {
        if (unanswered is not { } index || now - lastMark <= MaxPingDur) return;
        lastMark = now;
        if (now - lastMrtTime <= MrtMaxDur) return;
        lastMrtTime = now;
        Trace(index);
    }

    private static void Trace(int index)
    {
        if (PlatformCompatManager.Instance.IsPause || ServerInfo.Instance.GetServerHost() is not { Length: > 0 } host) return;
        Mtr.Instance.Detect(host, report => TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_HEART_MTR, ("pingIndex", index), ("mtrMsg", report)));
    }
}
