namespace Tables;

/// <summary>Which asset bundle serves a folder. The first row whose folder fits wins.</summary>
public sealed class TableBundle
{
    public const string FILE_PATH = "Bundle";

    public int ID;
    public string? Name;
    public string? Dir;
    public int Preload;
    public int NormalStartupNeedLoad;
    public long[]? GameRoomStartupNeedLoadInclude;
    public long[]? GameRoomStartupNeedLoadExclude;
    public long[]? FormTeamNeedLoad;
}
