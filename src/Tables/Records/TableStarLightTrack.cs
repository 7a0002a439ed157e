namespace Tables;

/// <summary>A part of the path of a moving circle of stars. In one of the contests, players earn points inside it.</summary>
public sealed class TableStarLightTrack
{
    public const string FILE_PATH = "StarLightTrack";

    public int ID;
    public float[]? TrackPoint; // x and z in turn.
}
