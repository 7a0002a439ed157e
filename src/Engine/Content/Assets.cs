using System.Reflection;

namespace Engine;

/// <summary>
/// Finds assets by path in the sources that are loaded, newest first, and keeps what has been read. A missing asset
/// gives none, and so does one that can't be read.
/// </summary>
public sealed class Assets
{
    private static readonly MethodInfo FindOfType = typeof(Assets).GetMethod(nameof(Find), 1, [typeof(string)])!;

    private readonly List<IAssetSource> sources = [];
    private readonly Dictionary<(string Path, Type Type), object?> read = new(PathAndType.Comparer);
    private readonly Dictionary<Type, Func<string, object?>?> finders = [];

    /// <summary>What does not fit in a file, as it is read.</summary>
    public event Action<ContentError>? Faulty;

    /// <summary>Asked for a path that no source holds; may add the source that does and answer true.</summary>
    public Func<string, bool>? Missing { get; set; }

    /// <summary>Templates are read for what one can stand on and run into; all else in them is kept as a <see cref="Note"/>.</summary>
    public bool IsOutline { get; init; }

    public IReadOnlyList<IAssetSource> Sources => sources;

    public void Add(IAssetSource source) => sources.Add(source);

    /// <summary>Lets go of a source and of all that was read from it. What is in use lives on.</summary>
    public void Remove(IAssetSource source)
    {
        if (sources.Remove(source)) Forget();
    }

    /// <summary>Forgets everything that has been read, so that the next use reads it anew.</summary>
    public void Forget() => read.Clear();

    public bool Has(string path) => TryRead(path, out _);

    /// <summary>The asset at a path, or none.</summary>
    public T? Find<T>(string path) where T : class, IAsset<T>
    {
        if (read.TryGetValue((path, typeof(T)), out var known)) return (T?)known;
        if (!TryRead(path, out var bytes)) return null;
        var file = new AssetFile(path, bytes, this, error => Faulty?.Invoke(error));
        // What builds on itself finds nothing there.
        read[(path, typeof(T))] = null;
        T? asset = null;
        try
        {
            asset = T.Read(file);
        }
        catch (Exception failure) when (failure is not OutOfMemoryException)
        {
            file.Error(1, $"it can't be read: {failure.Message}");
        }
        GC.KeepAlive(file);
        read[(path, typeof(T))] = asset;
        return asset;
    }

    /// <summary>The asset at a path for a type known only at run time; false when the type is no asset.</summary>
    public bool TryFind(string path, Type type, out object? asset)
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
        return Missing is { } missing && missing(path) && sources[^1].TryRead(path, out bytes);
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
