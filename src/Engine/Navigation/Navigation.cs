using System.Diagnostics.CodeAnalysis;
using System.Numerics;

namespace Engine;

/// <summary>
/// The ground that can be walked on, found from the colliders that neither move nor are triggers when it is first asked
/// for, and again for each scene.
/// </summary>
public sealed class Navigation(World world)
{
    public const uint AllAreas = uint.MaxValue;

    private readonly Dictionary<string, int> areas = [];
    private Task<NavGrid>? grid;

    /// <summary>The steepest slope that is walked, in degrees.</summary>
    public float Slope { get; set; } = 45;

    /// <summary>The highest step that is climbed.</summary>
    public float Step { get; set; } = 0.2f;

    /// <summary>The room that a walker needs above the ground.</summary>
    public float Height { get; set; } = 1.2f;

    /// <summary>The distance that a walker's middle keeps from walls.</summary>
    public float Radius { get; set; } = 0.3f;

    private NavGrid Grid
    {
        get
        {
            Begin();
            return grid.GetAwaiter().GetResult();
        }
    }

    /// <summary>Begins to find the ground as it is now, beside the game: whoever asks for it before it is there waits.</summary>
    [MemberNotNull(nameof(grid))]
    public void Begin()
    {
        if (grid is not null) return;
        areas.Clear();
        var baker = new NavBaker(Slope, Step, Height, Radius);
        foreach (var root in world.TopObjects) Collect(root, baker, 0);
        // On a thread of its own: small jobs that others have given away must not wait behind it.
        grid = Task.Factory.StartNew(baker.Bake, CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);
    }

    /// <summary>Finds the ground anew, after colliders have come, gone or moved.</summary>
    public void Bake()
    {
        Forget();
        _ = Grid;
    }

    /// <summary>The areas from a named one upward in their order; none when no ground has that name.</summary>
    public uint AreasFrom(string name)
    {
        Begin();
        return areas.TryGetValue(name, out var index) ? AllAreas << index : 0;
    }

    /// <summary>The point of the ground that is nearest to another point, if one lies within a distance.</summary>
    public bool FindNearest(Vector3 point, float distance, out Vector3 found, uint within = AllAreas) =>
        Grid.FindNearest(point, distance, within, out found) >= 0;

    /// <summary>
    /// Finds the way between two points on the ground, or within 2 of it, as the corners where it turns, both ends
    /// included. When the goal can't be reached, the way ends near it and the answer is false.
    /// </summary>
    public bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners, uint within = AllAreas) =>
        Grid.FindPath(from, to, corners, within);

    /// <summary>The scene has changed.</summary>
    internal void Forget() => grid = null;

    private void Collect(SceneObject at, NavBaker baker, int area)
    {
        // What moves by itself is no ground, nor is anything that it carries.
        if (!at.IsActiveInTree || at.IsDying || at.Get<Body>() is { Enabled: true } || at.Get<CapsuleCharacter>() is not null) return;
        if (at.Get<NavArea>() is { Enabled: true } named)
        {
            if (named.IsIgnored) return;
            area = named.Index;
            areas[named.Area] = area;
        }
        foreach (var component in at.ComponentList)
            if (component is Collider { IsTrigger: false, IsRunning: true, IsDying: false } collider) baker.Add(collider, area);
        foreach (var child in at.ChildList) Collect(child, baker, area);
    }
}
