using System.Reflection;

namespace Engine;

/// <summary>Loads assets by path, and caches them. If several sources contain an asset, the source that was added last is used.</summary>
public sealed class Assets
{
    private static readonly MethodInfo FindOfType = typeof(Assets).GetMethod(nameof(Find), 1, [typeof(string)])!;

    private readonly List<IAssetSource> sources = [];
    private readonly Dictionary<(string Path, Type Type), object?> cache = new(PathAndType.Comparer);
    private readonly Dictionary<Type, Func<string, object?>?> finders = [];

    /// <summary>Raised for each mistake found in a content file.</summary>
    public event Action<ContentError>? ErrorFound;

    /// <summary>Called with the path of a missing asset. The function can add a source that contains the asset, and return true.</summary>
    public Func<string, bool>? TryAddSourceFor { get; set; }

    /// <summary>
    /// Whether to load only the collision shapes of templates. All other components are replaced by an <see cref="OmittedComponent"/>.
    /// </summary>
    public bool IsCollisionOnly { get; init; }

    public IReadOnlyList<IAssetSource> Sources => sources;

    public void Add(IAssetSource source) => sources.Add(source);

    /// <summary>Removes a source and clears the cache. Assets that are still in use stay valid.</summary>
    public void Remove(IAssetSource source)
    {
        if (sources.Remove(source)) ClearCache();
    }

    /// <summary>Clears the cache, so that each asset is read again when it is needed.</summary>
    public void ClearCache() => cache.Clear();

    public bool HasAsset(string path) => TryRead(path, out _);

    /// <summary>Returns the asset at a path, or null if it is missing or can't be read.</summary>
    public T? Find<T>(string path) where T : class, IAsset<T>
    {
        if (cache.TryGetValue((path, typeof(T)), out var known)) return (T?)known;
        if (!TryRead(path, out var bytes)) return null;
        var file = new AssetFile(path, bytes, this, error => ErrorFound?.Invoke(error));
        // Cache null while the asset is being read. Otherwise, an asset that refers to itself would cause an endless recursion.
        cache[(path, typeof(T))] = null;
        T? asset = null;
        try
        {
            asset = T.Read(file);
        }
        catch (Exception failure) when (failure is not OutOfMemoryException)
        {
            file.ReportError(1, $"it can't be read: {failure.Message}");
        }
        GC.KeepAlive(file);
        cache[(path, typeof(T))] = asset;
        return asset;
    }

    /// <summary>
    /// Finds an asset whose type is only known at run time. Returns whether the type is an asset type, even if the asset doesn't exist.
    /// </summary>
    public bool FindIfAssetType(string path, Type type, out object? asset)
    {
        if (!finders.TryGetValue(type, out var find))
        {
            var isAsset = type.GetInterfaces().Any(i => i.IsGenericType && i.GetGenericTypeDefinition() == typeof(IAsset<>));
            finders[type] = find = isAsset ? FindOfType.MakeGenericMethod(type).CreateDelegate<Func<string, object?>>(this) : null;
        }
        asset = find?.Invoke(path);
        return find is not null;
    }

    private bool TryRead(string path, out ReadOnlyMemory<byte> bytes)
    {
        for (var i = sources.Count - 1; i >= 0; i--)
            if (sources[i].TryRead(path, out bytes)) return true;
        bytes = default;
        return TryAddSourceFor is { } missing && missing(path) && sources[^1].TryRead(path, out bytes);
    }

    private sealed class PathAndType : IEqualityComparer<(string Path, Type Type)>
    {
        public static PathAndType Comparer { get; } = new();

        public bool Equals((string Path, Type Type) a, (string Path, Type Type) b) =>
            a.Type == b.Type && string.Equals(a.Path, b.Path, StringComparison.OrdinalIgnoreCase);

        public int GetHashCode((string Path, Type Type) key) =>
            HashCode.Combine(key.Type, StringComparer.OrdinalIgnoreCase.GetHashCode(key.Path));
    }
}
