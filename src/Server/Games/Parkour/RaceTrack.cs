namespace Server;

/// <summary>The race that is run in a scene.</summary>
internal sealed class RaceTrack
{
    public Race? Race { get; set; }
}
