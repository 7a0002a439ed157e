namespace Server;

/// <summary>Stores which round of a mini-game takes place in a scene.</summary>
internal sealed class SceneRound
{
    public GameRoom? Room { get; set; }
}
