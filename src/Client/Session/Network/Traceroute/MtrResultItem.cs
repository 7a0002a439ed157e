namespace QuellTraceroute;

/// <summary>What is known of one station on the way; -1 stands for what is not.</summary>
public sealed class MtrResultItem
{
    public int Hop { get; set; }

    /// <summary>This machine's address, as the station's answer named it.</summary>
    public string SrcIp { get; set; } = "";

    public string TtlIp { get; set; } = "";

    /// <summary>Lost packets in percent.</summary>
    public float Loss { get; set; } = -1;

    public int Sent { get; set; } = -1;

    public float Avg { get; set; } = -1;

    public float Best { get; set; } = -1;

    public float Wrst { get; set; } = -1;

    public float Var { get; set; } = -1;

    public bool Finish { get; set; }
}
