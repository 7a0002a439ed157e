namespace Server;

/// <summary>Stores which parkour race takes place in a scene.</summary>
internal sealed class SceneRace
{
    public Race? Race { get; set; }
}
