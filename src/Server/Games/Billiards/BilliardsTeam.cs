using BallType = DefProto.Billiards.Types.Ball.Types.Type;

namespace Server;

/// <summary>One of the two teams in a billiards match. It has one or two members.</summary>
internal sealed class BilliardsTeam(int id, List<Player> players)
{
    private int turnCount = -1;

    /// <summary>Starts at 1, because 0 means "no team" in messages to the clients.</summary>
    public int Id => id;

    /// <summary>The members who are still in the match. The first one is the leader.</summary>
    public List<Player> Players => players;

    /// <summary>Whether the team plays solids or stripes. Unknown until a shot has decided it.</summary>
    public BallType Balls { get; set; }

    public Player? Leader => players.Count > 0 ? players[0] : null;

    /// <summary>The member whose turn it is. If this is a human player, their partner may play instead.</summary>
    public Player CurrentPlayer => players[turnCount % players.Count];

    /// <summary>Makes the partners in a team take turns.</summary>
    public void SelectNextPlayer() => turnCount++;
}
