using Tables;

namespace Client;

/// <summary>Finds assets by their path, in bundles or in the program's built-in content.</summary>
public sealed partial class ResourceManager : Singleton<ResourceManager>, IOnClear
{
    private const string Builtin = "Assets/Resources/";
    private const string ShortPrefix = "UI/";
    private const string UiFolder = "Assets/GameRes/";

    private readonly Dictionary<string, Bundle?> sceneBundles = [];

    public ResourceManager()
    {
        World.Current.Assets.TryAddSourceFor = LoadBundleContaining;
        Hashing = DownloadsContent ? hashes.HashFolderInBackground(Global.ResCachePath) : Task.CompletedTask;
    }

    public T? LoadWithAssetPath<T>(string assetPath) where T : class, IAsset<T>
    {
        if (string.IsNullOrEmpty(assetPath)) return null;
        var assets = World.Current.Assets;
        return assets.Find<T>(assetPath) ?? (FindBuiltinPath(assetPath) is { } builtin ? assets.Find<T>(builtin) : null);
    }

    /// <summary>Creates an object from a template, without a parent. Returns null if the template doesn't exist.</summary>
    public SceneObject? LoadSceneObject(string assetPath) => LoadWithAssetPath<Template>(TemplatePath(assetPath))?.CreateObject();

    /// <summary>Returns the full path of a template. Short names may leave out the folder or the file extension.</summary>
    public static string TemplatePath(string name) => CompletePath(name, ".prefab");

    public Sprite? LoadSprite(string assetPath) => LoadWithAssetPath<Sprite>(CompletePath(assetPath, ".png"));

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

    /// <summary>Returns the table row of the first bundle whose folder contains the asset, or null.</summary>
    public static TableBundle? FindBundle(string assetPath)
    {
        var folder = assetPath[..Math.Max(assetPath.LastIndexOf('/'), 0)];
        return TableManager.Instance.GetBundle(row => folder.StartsWith(row.Dir ?? "", StringComparison.Ordinal));
    }

    private static string CompletePath(string path, string extension) =>
        path.StartsWith(ShortPrefix, StringComparison.Ordinal) ? UiFolder + path + extension
            : Path.HasExtension(path) ? path
            : path + extension;

    /// <summary>Loads the bundle that should contain an asset. Returns whether a new bundle has been loaded.</summary>
    private static bool LoadBundleContaining(string assetPath) =>
        FindBundle(assetPath) is { } row
            && !BundleManager.Instance.IsBundleExists(row.Name!)
            && BundleManager.Instance.GetAssetBundle(row.Name!, true) is not null;

    /// <summary>Returns the full path of a built-in asset, or null. The file extension doesn't matter.</summary>
    private static string? FindBuiltinPath(string path)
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
