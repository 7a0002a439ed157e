namespace Server;

/// <summary>Stores which parkour race is taking place in a scene.</summary>
internal sealed class SceneRace
{
    public Race? Race { get; set; }
}
