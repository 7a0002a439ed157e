namespace Tables;

/// <summary>What a version brought.</summary>
public sealed class TableVersion
{
    public const string FILE_PATH = "Version";

    public int ID;
    public string? VersionInfo;
}
