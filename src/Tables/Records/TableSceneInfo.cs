namespace Tables;

/// <summary>A scene, with its names in the client, on the server, and in texts for players.</summary>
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
