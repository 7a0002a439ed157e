namespace Server;

/// <summary>Where residents are and what keeps them, in words.</summary>
public sealed class Whereabouts(ParkServer server) : Feature(server)
{
    /// <summary>What somebody does who has no time, to go on behind "我" or their name.</summary>
    internal string Excuse(Resident resident) => "正忙着呢";
}
