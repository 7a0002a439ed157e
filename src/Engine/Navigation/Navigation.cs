using System.Numerics;

namespace Engine;

/// <summary>
/// The ground of the scene that stands, found from the colliders that neither move nor are triggers when it is first asked for, and
/// again for each scene.
/// </summary>
public sealed class Navigation(World world)
{
    private Task<Ground>? ground;

    /// <summary>The steepest slope that is walked, in degrees.</summary>
    public const float Slope = 45;

    /// <summary>The highest step that is climbed.</summary>
    public const float Step = 0.2f;

    /// <summary>The room that a walker needs above the ground.</summary>
    public const float Height = 1.2f;

    /// <summary>The distance that a walker's middle keeps from walls.</summary>
    public const float Radius = 0.3f;

    public Ground Ground => Begin().GetAwaiter().GetResult();

    /// <summary>Finds the ground as it is now, beside whatever else is done.</summary>
    public static Task<Ground> Find(IEnumerable<SceneObject> objects)
    {
        var baker = new NavBaker(Slope, Step, Height, Radius);
        foreach (var root in objects) baker.Add(root);
        // On a thread of its own: small jobs that others have given away must not wait behind it.
        return Task.Factory.StartNew(baker.Bake, CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);
    }

    /// <summary>Begins to find the ground: whoever asks for it before it is there waits.</summary>
    public Task<Ground> Begin() => ground ??= Find(world.TopObjects);

    /// <summary>Finds the ground anew, after colliders have come, gone or moved.</summary>
    public void Bake()
    {
        Forget();
        _ = Ground;
    }

    /// <inheritdoc cref="Ground.AreasFrom"/>
    public uint AreasFrom(string name) => Ground.AreasFrom(name);

    /// <inheritdoc cref="Ground.FindNearest"/>
    public bool FindNearest(Vector3 point, float distance, out Vector3 found, uint within = Ground.AllAreas) =>
        Ground.FindNearest(point, distance, out found, within);

    /// <inheritdoc cref="Ground.FindPath"/>
    public bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners, uint within = Ground.AllAreas) =>
        Ground.FindPath(from, to, corners, within);

    /// <summary>The scene has changed.</summary>
    internal void Forget() => ground = null;
}
