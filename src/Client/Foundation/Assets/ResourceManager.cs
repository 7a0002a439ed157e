using Tables;

namespace Client;

/// <summary>Finds assets by path: in the bundle that holds their folder, else among those that came with the program.</summary>
public sealed partial class ResourceManager : Singleton<ResourceManager>, IOnClear
{
    private const string Builtin = "Assets/Resources/";
    private const string ShortPrefix = "UI/";
    private const string UiFolder = "Assets/GameRes/";

    private readonly Dictionary<string, Bundle?> sceneBundles = [];

    public ResourceManager()
    {
        World.Current.Assets.Missing = LoadBundleOf;
        Hashing = IsDownloaded ? hashes.ReadAhead(Global.ResCachePath) : Task.CompletedTask;
    }

    /// <summary>The asset at a path, or none.</summary>
    public T? LoadWithAssetPath<T>(string assetPath) where T : class, IAsset<T>
    {
        if (string.IsNullOrEmpty(assetPath)) return null;
        var assets = World.Current.Assets;
        return assets.Find<T>(assetPath) ?? (FindBuiltin(assetPath) is { } builtin ? assets.Find<T>(builtin) : null);
    }

    /// <summary>A new object from a template, or none. It stands under no parent.</summary>
    public SceneObject? LoadSceneObject(string assetPath) => LoadWithAssetPath<Template>(TemplatePath(assetPath))?.Make();

    /// <summary>The one full path of a template, which may be named in a shorter way.</summary>
    public static string TemplatePath(string name) => Expand(name, ".prefab");

    public Sprite? LoadSprite(string assetPath) => LoadWithAssetPath<Sprite>(Expand(assetPath, ".png"));

    public bool UseBundleLoad() => true;

    public bool IsSceneNeedLoadFromBundle(string sceneName) =>
        TableManager.Instance.GetSceneInfo(row => row.Name == sceneName) is { IsBundleScene: true };

    public void CheckSceneBundleLoadState(string sceneName)
    {
        if (IsSceneNeedLoadFromBundle(sceneName) && !sceneBundles.ContainsKey(sceneName))
            sceneBundles[sceneName] = LoadSceneBundle(sceneName);
    }

    public Bundle? LoadSceneBundle(string sceneName)
    {
        if (TableManager.Instance.GetSceneInfo(row => row.Name == sceneName) is not { } scene) return null;
        var bundle = TableManager.Instance.GetBundle(row => row.Dir == scene.ScenePath);
        return bundle is null ? null : BundleManager.Instance.GetAssetBundle(bundle.Name!, true);
    }

    public void OnClear() { }

    /// <summary>The row of the bundle that holds an asset: the first whose folder begins the asset's.</summary>
    public static TableBundle? FindBundle(string assetPath)
    {
        var folder = assetPath[..Math.Max(assetPath.LastIndexOf('/'), 0)];
        return TableManager.Instance.GetBundle(row => folder.StartsWith(row.Dir ?? "", StringComparison.Ordinal));
    }

    private static string Expand(string path, string extension) =>
        path.StartsWith(ShortPrefix, StringComparison.Ordinal) ? UiFolder + path + extension
            : Path.HasExtension(path) ? path
            : path + extension;

    /// <summary>Loads the bundle of an asset that no loaded one holds; true when there is a new one to look in.</summary>
    private static bool LoadBundleOf(string path) =>
        FindBundle(path) is { } row
            && !BundleManager.Instance.IsBundleExists(row.Name!)
            && BundleManager.Instance.GetAssetBundle(row.Name!, true) is not null;

    /// <summary>What came with the program goes by its path without an ending.</summary>
    private static string? FindBuiltin(string path)
    {
        var point = path.LastIndexOf('.');
        var name = Builtin + (point > 0 ? path[..point] : path) + ".";
        foreach (var source in World.Current.Assets.Sources)
            if (source is not Bundle || source is Bundle { Name: "builtin.bdl" })
                foreach (var known in source.Paths)
                    if (known.StartsWith(name, StringComparison.OrdinalIgnoreCase)) return known;
        return null;
    }
}
