namespace Tables;

/// <summary>Part of the path of a moving circle of stars, in which players earn points during a contest.</summary>
public sealed class TableStarLightTrack
{
    public const string FILE_PATH = "StarLightTrack";

    public int ID;
    public float[]? TrackPoint; // The points of the path, as x, z, x, z, and so on.
}
