namespace Tables;

/// <summary>A mini-game, with its scene, pictures and lobby windows.</summary>
public sealed class TableSubGame
{
    public const string FILE_PATH = "SubGame";

    public int ID;
    public long GameID;
    [RowOf<TableSceneInfo>] public int SceneID;
    [Asset] public string? UIPath;
    [Asset] public string? Icon;
    [Asset] public string? TipPath;
    [Asset] public string? HelpPath;
    public bool IsPortrait;
}
