using Tables;

namespace Client;

/// <summary>The game's configuration tables, which are read at every start.</summary>
public sealed partial class TableManager : Singleton<TableManager>, IOnClear
{
    private readonly TableSet set = new();

    /// <summary>Loads the table that says which bundle contains which folder. It is needed to find all other tables.</summary>
    public void LoadBundleTableFromBundle()
    {
        var kind = TableKinds.GetByRowType<TableBundle>();
        var text = BundleManager.Instance.GetAssetBundle("table.bdl", true) is null
            ? null
            : World.Current.Assets.Find<TextAsset>(kind.AssetPath);
        LogErrors(set.Load(kind, (text ?? ResourceManager.Instance.LoadWithAssetPath<TextAsset>(kind.AssetPath))?.Text));
    }

    /// <summary>Loads all tables. Missing or invalid ones are logged and skipped.</summary>
    public void LoadTables() =>
        LogErrors(set.LoadAll(kind => ResourceManager.Instance.LoadWithAssetPath<TextAsset>(kind.AssetPath)?.Text));

    public void OnClear() { }

    private static void LogErrors(List<TableError> errors)
    {
        foreach (var error in errors) LogUtil.LogError(error.ToString());
    }
}
