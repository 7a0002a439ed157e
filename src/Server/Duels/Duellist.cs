using DefProto;

namespace Server;

/// <summary>One side of a duel.</summary>
internal sealed class Duellist(Player player)
{
    public Player Player => player;

    /// <summary>Whether they have found a place to stand on; unknown until they have said so.</summary>
    public bool? IsReady { get; set; }

    public DefProto.Vector3 Place { get; set; } = new();

    public int Balloons { get; set; }

    public int Coins { get; set; }

    /// <summary>What they do in this round; 0 until they have chosen.</summary>
    public int Skill { get; set; }

    /// <summary>Whom the last skill struck, and how many balloons that took or gave.</summary>
    public long Target { get; set; }

    public int Change { get; set; }

    public SCDuelStatePush.Types.Player Describe() => new()
    {
        BalloonCount = Balloons,
        Coin = Coins,
        Skill = Skill,
        Position = Place,
        TargetUid = Target,
        TargetBalloonChanged = Change,
    };
}
