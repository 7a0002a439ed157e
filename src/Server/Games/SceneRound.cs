namespace Server;

/// <summary>The round that is played in a scene.</summary>
internal sealed class SceneRound
{
    public GameRoom? Room { get; set; }
}
