using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;
using Engine;

namespace Server;

/// <summary>The objects and the walkable ground in all scenes of one type.</summary>
public sealed class SceneMap
{
    private static readonly ConcurrentDictionary<string, Lazy<SceneMap>> LoadedMaps = [];

    private readonly Task<Ground> ground;
    private readonly ConcurrentDictionary<string, IReadOnlyDictionary<int, SceneObject>> numberedObjects = [];

    private SceneMap(string name)
    {
        var assets = new Assets { IsCollisionOnly = true };
        assets.Add(new EmbeddedFiles());
        assets.ErrorFound += error => throw new InvalidDataException(error.ToString());
        var scene = assets.Find<Template>($"Assets/GameRes/Scene/{name}/{name}")?.Original;
        Objects = scene is null ? [] : [.. GetDescendants(scene)];
        ground = Navigation.CalculateGround(scene?.Children ?? []);
    }

    public Ground Ground => ground.GetAwaiter().GetResult();

    /// <summary>Returns the map of a scene, or an empty map if there is no such scene.</summary>
    /// <param name="name">The name of the scene's folder.</param>
    public static SceneMap Load(string name) => LoadedMaps.GetOrAdd(name, name => new Lazy<SceneMap>(() => new SceneMap(name))).Value;

    /// <summary>All objects in the scene. Each object comes before its children.</summary>
    public IReadOnlyList<SceneObject> Objects { get; }

    /// <summary>Returns an object by its name, which must be unique, or by a path such as "ParkCarousel/Exit".</summary>
    public SceneObject FindObject(string objectPath)
    {
        var end = objectPath.IndexOf('/');
        var named = Objects.Where(thing => thing.Name == (end < 0 ? objectPath : objectPath[..end])).Take(2).ToList();
        if (named is [var first] && (end < 0 ? first : first.Find(objectPath[(end + 1)..])) is { } found) return found;
        throw new InvalidOperationException($"There is {(named.Count > 1 ? "more than one" : "no")} \"{objectPath}\" in the scene.");
    }

    /// <summary>Returns where players stand when they are on top of an object.</summary>
    public Vector3 FindPlaceOnTopOf(string objectPath)
    {
        var position = FindObject(objectPath).Transform.Position;
        return Ground.FindNearest(position + Vector3.UnitY, 2, out var top) ? top : position;
    }

    /// <summary>Returns the objects that have a certain component. The keys are the numbers in one of the component's settings.</summary>
    /// <param name="setting">The name of the setting that contains the number. Objects without it are left out.</param>
    public IReadOnlyDictionary<int, SceneObject> FindNumberedObjects(string component, string setting) =>
        numberedObjects.GetOrAdd(component, _ =>
    {
        var found = new Dictionary<int, SceneObject>();
        foreach (var note in Objects.SelectMany(thing => thing.Components.OfType<OmittedComponent>()).Where(note => note.Kind == component))
        {
            if (!note.SettingTexts.TryGetValue(setting, out var text)) continue;
            var number = int.Parse(text, CultureInfo.InvariantCulture);
            if (!found.TryAdd(number, note.Object))
                throw new InvalidDataException($"{found[number].Name} and {note.Object.Name} have the same {setting}, {number}.");
        }
        return found;
    });

    private static IEnumerable<SceneObject> GetDescendants(SceneObject parent) =>
        parent.Children.SelectMany(child => GetDescendants(child).Prepend(child));

    /// <summary>Reads the scene files that are part of the server.</summary>
    private sealed class EmbeddedFiles : IAssetSource
    {
        private readonly Assembly server = typeof(SceneMap).Assembly;

        public IEnumerable<string> Paths => server.GetManifestResourceNames();

        public bool TryRead(string path, out ReadOnlyMemory<byte> bytes)
        {
            using var file = server.GetManifestResourceStream(path);
            var copy = new MemoryStream();
            file?.CopyTo(copy);
            bytes = copy.ToArray();
            return file is not null;
        }
    }
}
