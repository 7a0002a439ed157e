namespace Server;

/// <summary>An entry in a player's list of friends and other contacts.</summary>
public sealed class Contact
{
    public bool IsFriend;

    /// <summary>Whether the contact has sent a friend request that hasn't been answered yet.</summary>
    public bool Asks;

    public bool IsBlocked;

    /// <summary>The player's own name for the contact.</summary>
    public string Notes = "";

    /// <summary>Id of the newest private message from the contact that the player has read.</summary>
    public long LastRead;

    /// <summary>The time up to which messages have been read, in Unix milliseconds. Only earlier versions saved it.</summary>
    public long ReadUpTo;

    /// <summary>Whether the entry can be deleted, because it contains no data.</summary>
    internal bool IsEmpty => !IsFriend && !Asks && !IsBlocked && Notes.Length == 0 && LastRead == 0 && ReadUpTo == 0;
}
