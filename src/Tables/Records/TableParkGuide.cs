namespace Tables;

/// <summary>A page of the park's guide book.</summary>
public sealed class TableParkGuide
{
    public const string FILE_PATH = "ParkGuide";

    public int ID;
    public int Sort;
    public string? Title;
    public string? Describe;
    public int Version;
    public int Type; // 1 for a ride, 2 for an activity, 100 for the tasks.
    [RowOf<TableFacility>] public int FacilityType;
    public string? ActivityStart;
    public string? ActivityEnd;
    public float[]? AutoPos;
    [Asset] public string[]? LocalRes;
    public string[]? RemoteRes;
}
