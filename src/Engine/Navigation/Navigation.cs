using System.Numerics;

namespace Engine;

/// <summary>The ground that characters can walk on in the loaded scene. It is calculated when it is first needed.</summary>
public sealed class Navigation(World world)
{
    private Task<Ground>? ground;

    /// <summary>The steepest slope on which characters can walk, in degrees.</summary>
    public const float Slope = 45;

    /// <summary>The highest step that characters can climb, in units.</summary>
    public const float Step = 0.2f;

    /// <summary>The headroom that a character needs, in units.</summary>
    public const float Height = 1.2f;

    /// <summary>The minimum distance between a character's centre and a wall, in units.</summary>
    public const float Radius = 0.3f;

    public Ground Ground => Begin().GetAwaiter().GetResult();

    /// <summary>Calculates the ground from the colliders of some objects, in the background.</summary>
    public static Task<Ground> CalculateGround(IEnumerable<SceneObject> objects)
    {
        var baker = new NavBaker(Slope, Step, Height, Radius);
        foreach (var root in objects) baker.Add(root);
        // Use a separate thread, because this long task would hold up others in the thread pool.
        return Task.Factory.StartNew(baker.Bake, CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);
    }

    /// <summary>Starts to calculate the ground in the background, unless this has already been done.</summary>
    public Task<Ground> Begin() => ground ??= CalculateGround(world.TopObjects);

    /// <summary>Calculates the ground again after colliders have been added, removed or moved.</summary>
    public void RecalculateGround()
    {
        ClearGround();
        _ = Ground;
    }

    public uint GetAreaMaskFrom(string lowestAreaName) => Ground.GetAreaMaskFrom(lowestAreaName);

    public bool FindNearest(Vector3 point, float distance, out Vector3 groundPoint, uint allowedAreas = Ground.AllAreas) =>
        Ground.FindNearest(point, distance, out groundPoint, allowedAreas);

    public bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners, uint allowedAreas = Ground.AllAreas) =>
        Ground.FindPath(from, to, corners, allowedAreas);

    /// <summary>Discards the ground, because the scene has changed.</summary>
    internal void ClearGround() => ground = null;
}
