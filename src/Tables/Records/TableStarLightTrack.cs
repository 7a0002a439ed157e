namespace Tables;

/// <summary>A part of the path on which a circle of stars moves during a contest.</summary>
public sealed class TableStarLightTrack
{
    public const string FILE_PATH = "StarLightTrack";

    public int ID;
    public float[]? TrackPoint; // x and z in turn.
}
