namespace Tables;

/// <summary>The way of a circle of stars.</summary>
public sealed class TableStarLightTrack
{
    public const string FILE_PATH = "StarLightTrack";

    public int ID;
    public float[]? TrackPoint; // x and z in turn.
}
