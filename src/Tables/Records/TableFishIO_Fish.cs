namespace Tables;

/// <summary>A type of fish in the fish arena.</summary>
public sealed class TableFishIO_Fish
{
    public const string FILE_PATH = "FishIO_Fish";

    public int ID;
    [Asset] public string? Prefab;
    [Asset] public string? HeadPrefab;
}
