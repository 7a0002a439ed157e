/*
 * Describes one section as plain data, with one asset path and no references to rows of other
 * tables.
 */
namespace Tables;

/// <summary>A section of a parkour course.</summary>
public sealed class TableParkourChunk
{
    public const string FILE_PATH = "ParkourChunk";

    public int ID;
    public int Level;
    public int Type;
    public int MinFinalCount;
    public bool IsEndPoint;
    public int Version;
    public bool Photo;
    [Asset] public string? PreafabPath;
}
