namespace Server;

/// <summary>A wish that a couple is writing at the wishing tree, with the texts of both partners so far.</summary>
internal sealed class Wish(Player inviter, Player invitee)
{
    public Player Inviter => inviter;

    public Player Invitee => invitee;

    public Player[] Pair => [inviter, invitee];

    public Dictionary<Player, string> Texts { get; } = [];
}
