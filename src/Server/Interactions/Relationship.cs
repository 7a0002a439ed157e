namespace Server;

/// <summary>How close two are. Where not all fit in beside each other, the closest stay together.</summary>
public enum Relationship
{
    None,

    /// <summary>They have just played together.</summary>
    Played,
    Friends,

    /// <summary>One has called the other, who has come.</summary>
    Invited,
    Partners,
}
