namespace Tables;

/// <summary>A type of object that floats in the fish arena.</summary>
public sealed class TableFishIO_Props
{
    public const string FILE_PATH = "FishIO_Props";

    public int ID;
    [Asset] public string? PrefabPath;
    public bool CanPickup;
    [Asset] public string? TakeAudioPath;
}
