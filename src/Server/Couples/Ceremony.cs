namespace Server;

/// <summary>Two players who are about to become a couple, and the vows that they have written so far.</summary>
internal sealed class Ceremony(Player inviter, Player invitee, Player payer)
{
    public Player[] Pair => [inviter, invitee];

    public Player Inviter => inviter;

    public Player Invitee => invitee;

    public Player Payer => payer;

    public Dictionary<Player, string> Vows { get; } = [];

    public Player GetOtherPlayer(Player player) => player == inviter ? invitee : inviter;
}
