namespace Tables;

/// <summary>Assigns a folder of game content to a bundle. If several rows match a folder, the first one counts.</summary>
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
