namespace Tables;

/// <summary>A description of what is new in a version of the game.</summary>
public sealed class TableVersion
{
    public const string FILE_PATH = "Version";

    public int ID;
    public string? VersionInfo;
}
