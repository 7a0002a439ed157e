using DefProto;

namespace Server;

/// <summary>One of the two players in a duel, with their balloons, coins and chosen skill.</summary>
internal sealed class Duellist(Player player)
{
    public Player Player => player;

    /// <summary>Whether the player's client has found a place for the duel, or null if it hasn't answered yet.</summary>
    public bool? IsReady { get; set; }

    public DefProto.Vector3 Place { get; set; } = new();

    public int Balloons { get; set; }

    public int Coins { get; set; }

    /// <summary>Id of the skill that the player has chosen for this round, or 0 if they haven't chosen yet.</summary>
    public int Skill { get; set; }

    /// <summary>Uid of the player who was affected by this player's last skill.</summary>
    public long TargetUid { get; set; }

    public int BalloonChange { get; set; }

    public SCDuelStatePush.Types.Player ToMessage() => new()
    {
        BalloonCount = Balloons,
        Coin = Coins,
        Skill = Skill,
        Position = Place,
        TargetUid = TargetUid,
        TargetBalloonChanged = BalloonChange,
    };
}
