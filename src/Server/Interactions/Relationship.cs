namespace Server;

/// <summary>How close two players are, from strangers to partners. The closest players are kept together first.</summary>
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
