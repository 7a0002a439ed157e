namespace QuellTraceroute;

/// <summary>The measured values of one hop on the network route to a server. Unknown values are -1.</summary>
public sealed class MtrResultItem
{
    public int Hop { get; set; }

    /// <summary>The IP address of this computer, as found in ping's output.</summary>
    public string SrcIp { get; set; } = "";

    public string TtlIp { get; set; } = "";

    /// <summary>Packet loss as a percentage.</summary>
    public float Loss { get; set; } = -1;

    public int Sent { get; set; } = -1;

    public float Avg { get; set; } = -1;

    public float Best { get; set; } = -1;

    public float Wrst { get; set; } = -1;

    public float Var { get; set; } = -1;

    public bool Finish { get; set; }
}
