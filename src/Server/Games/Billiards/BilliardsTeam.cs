using BallType = DefProto.Billiards.Types.Ball.Types.Type;

namespace Server;

/// <summary>One side of a billiards table.</summary>
internal sealed class BilliardsTeam(int id, List<Player> players)
{
    private int visits = -1;

    /// <summary>From 1 on; 0 stands for nobody.</summary>
    public int Id => id;

    /// <summary>Who is still there, the leader first.</summary>
    public List<Player> Players => players;

    /// <summary>Solids or stripes, once that is settled.</summary>
    public BallType Balls { get; set; }

    public Player? Leader => players.Count > 0 ? players[0] : null;

    /// <summary>Whose turn it is within the team. People may also settle that among themselves; a resident keeps to it.</summary>
    public Player Mover => players[visits % players.Count];

    /// <summary>The team comes to the table anew.</summary>
    public void Visit() => visits++;
}
