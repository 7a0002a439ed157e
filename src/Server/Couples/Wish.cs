namespace Server;

/// <summary>Two who write what they wish for, and what they have written so far.</summary>
internal sealed class Wish(Player inviter, Player invitee)
{
    public Player Inviter => inviter;

    public Player Invitee => invitee;

    public Player[] Pair => [inviter, invitee];

    public Dictionary<Player, string> Words { get; } = [];
}
