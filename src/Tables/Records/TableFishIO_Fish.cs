namespace Tables;

/// <summary>A kind of fish.</summary>
public sealed class TableFishIO_Fish
{
    public const string FILE_PATH = "FishIO_Fish";

    public int ID;
    [Asset] public string? Prefab;
    [Asset] public string? HeadPrefab;
}
