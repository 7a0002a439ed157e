namespace Server;

/// <summary>What is saved about one player in another player's list of friends and contacts.</summary>
public sealed class Contact
{
    public bool IsFriend;

    /// <summary>Whether the other player has sent a friend request that isn't answered yet.</summary>
    public bool Asks;

    public bool IsBlocked;

    /// <summary>The name that the player has given the other one.</summary>
    public string Notes = "";

    /// <summary>Id of the newest private message from the other player that has been read.</summary>
    public long LastRead;

    /// <summary>Until when messages have been read, as Unix time in milliseconds. Only saves from older versions contain it.</summary>
    public long ReadUpTo;

    /// <summary>Whether the entry holds nothing that has to be saved.</summary>
    internal bool IsEmpty => !IsFriend && !Asks && !IsBlocked && Notes.Length == 0 && LastRead == 0 && ReadUpTo == 0;
}
