namespace Server;

/// <summary>What a player keeps about somebody else.</summary>
public sealed class Contact
{
    public bool IsFriend;

    /// <summary>They have asked to become friends, and wait for an answer.</summary>
    public bool Asks;

    public bool IsBlocked;

    /// <summary>The player's own name for them.</summary>
    public string Notes = "";

    /// <summary>The number of the newest letter that has been read.</summary>
    public long LastRead;

    /// <summary>In older parks, when that was; Unix milliseconds.</summary>
    public long ReadUpTo;

    /// <summary>There is nothing to keep about them.</summary>
    internal bool IsNobody => !IsFriend && !Asks && !IsBlocked && Notes.Length == 0 && LastRead == 0 && ReadUpTo == 0;
}
