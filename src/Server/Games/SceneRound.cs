namespace Server;

/// <summary>Stores which round of a mini-game is being played in a scene.</summary>
internal sealed class SceneRound
{
    public GameRoom? Room { get; set; }
}
