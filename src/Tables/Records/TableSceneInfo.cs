namespace Tables;

/// <summary>A scene, under its names for client, player and server.</summary>
public sealed class TableSceneInfo
{
    public const string FILE_PATH = "SceneInfo";

    public int ID;
    public string? Name;
    public string? UName;
    public string? ServerType;
    public bool IsBundleScene;
    [RowOf<TableBundle>(nameof(TableBundle.Dir))] public string? ScenePath;
}
