namespace Server;

/// <summary>How well two players know each other, from strangers to partners.</summary>
public enum Relationship
{
    None,

    /// <summary>The two have recently played together.</summary>
    Played,
    Friends,

    /// <summary>One of the two has recently accepted an invitation from the other.</summary>
    Invited,
    Partners,
}
