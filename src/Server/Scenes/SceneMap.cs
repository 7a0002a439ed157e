using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;
using Engine;

namespace Server;

/// <summary>
/// What stands in scenes of one kind, and where one can walk there: read once from the scene's own files, which the server has with it.
/// </summary>
public sealed class SceneMap
{
    private static readonly ConcurrentDictionary<string, Lazy<SceneMap>> Read = [];

    private readonly Task<Ground> ground;
    private readonly ConcurrentDictionary<string, IReadOnlyDictionary<int, SceneObject>> numbered = [];

    private SceneMap(string name)
    {
        var assets = new Assets { IsOutline = true };
        assets.Add(new OwnFiles());
        assets.Faulty += error => throw new InvalidDataException(error.ToString());
        var scene = assets.Find<Template>($"Assets/GameRes/Scene/{name}/{name}")?.Original;
        Things = scene is null ? [] : [.. Below(scene)];
        ground = Navigation.Find(scene?.Children ?? []);
    }

    public Ground Ground => ground.GetAwaiter().GetResult();

    /// <summary>The map of a scene by its name; an empty one when there is no such scene.</summary>
    public static SceneMap Of(string name) => Read.GetOrAdd(name, name => new Lazy<SceneMap>(() => new SceneMap(name))).Value;

    /// <summary>All that is in the scene, each before what belongs to it.</summary>
    public IReadOnlyList<SceneObject> Things { get; }

    /// <summary>Something by a name that nothing else has, or by a path that begins with one: "ParkCarousel/Exit".</summary>
    public SceneObject Find(string path)
    {
        var end = path.IndexOf('/');
        var named = Things.Where(thing => thing.Name == (end < 0 ? path : path[..end])).Take(2).ToList();
        if (named is [var first] && (end < 0 ? first : first.Find(path[(end + 1)..])) is { } found) return found;
        throw new InvalidOperationException($"There is {(named.Count > 1 ? "more than one" : "no")} \"{path}\" in the scene.");
    }

    /// <summary>Where one stands on a thing.</summary>
    public Vector3 FindTop(string path)
    {
        var place = Find(path).Transform.Position;
        return Ground.FindNearest(place + Vector3.UnitY, 2, out var top) ? top : place;
    }

    /// <summary>
    /// Everything that has a component of a kind, by the number that one of its settings gives it. What has none is only there to be
    /// looked at.
    /// </summary>
    public IReadOnlyDictionary<int, SceneObject> FindAll(string component, string setting) => numbered.GetOrAdd(component, _ =>
    {
        var found = new Dictionary<int, SceneObject>();
        foreach (var note in Things.SelectMany(thing => thing.Components.OfType<Note>()).Where(note => note.Kind == component))
        {
            if (!note.Texts.TryGetValue(setting, out var text)) continue;
            var number = int.Parse(text, CultureInfo.InvariantCulture);
            if (!found.TryAdd(number, note.Object))
                throw new InvalidDataException($"{found[number].Name} and {note.Object.Name} have the same {setting}, {number}.");
        }
        return found;
    });

    private static IEnumerable<SceneObject> Below(SceneObject thing) => thing.Children.SelectMany(child => Below(child).Prepend(child));

    /// <summary>The files of the scenes that are packed into the server.</summary>
    private sealed class OwnFiles : IAssetSource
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
