namespace Server;

/// <summary>The round that is played in a scene.</summary>
internal sealed class GameTable
{
    public GameRoom? Room { get; set; }
}
