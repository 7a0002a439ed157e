namespace Engine;

/// <summary>
/// A running game with its objects, clocks, physics, sounds and UI. Several worlds can run at the same time without affecting each other.
/// </summary>
public sealed partial class World : IDisposable
{
    /// <summary>
    /// The largest number of objects in a world, in case a server sends too many. A park with fifty players has about 6,000.
    /// </summary>
    private const int MaxObjects = 50_000;

    private readonly List<SceneObject> dying = [];
    private readonly List<Component> dyingComponents = [];

    /// <param name="time">The source of the time for all clocks. Tests pass a clock that they control.</param>
    public World(TimeProvider? time = null, int? seed = null)
    {
        Time = new GameClock(time ?? TimeProvider.System);
        Routines = new Routines(Time, Log);
        Random = seed is { } known ? new Random(known) : new Random();
    }

    public Log Log { get; } = new();

    public GameClock Time { get; }

    public Routines Routines { get; }

    public Random Random { get; }

    /// <summary>Whether the game's window receives key presses. It is false while the player is using another program.</summary>
    public bool HasFocus { get; set; } = true;

    /// <summary>The objects at the top level, which have no parent.</summary>
    public IReadOnlyList<SceneObject> TopObjects => Roots;

    /// <summary>Raised for each component that has been destroyed.</summary>
    public event Action<Component>? ComponentDestroyed;

    internal List<SceneObject> Roots { get; } = [];

    internal int ObjectCount { get; set; }

    internal Hooks Hooks { get; } = new();

    /// <summary>
    /// Updates everything in the world for one frame. The caller reads the player's input before this, and draws the frame afterwards.
    /// </summary>
    public void RunFrame()
    {
        using var _ = Enter();
        Time.BeginFrame();
        Scenes.FinishPendingLoads();
        Input.ProcessFrame();
        Visuals.RestoreRealPoses();
        while (Time.TryBeginStep())
        {
            Hooks.CallOnStart();
            Hooks.CallOnStep();
            Physics.Step(Time.Step);
            Routines.RunPhysicsStepRoutines();
        }
        Hooks.CallOnStart();
        Hooks.CallOnFrame();
        Routines.RunFrameRoutines();
        Animations.Run(Time.Delta);
        Visuals.ShowSmoothPoses();
        Hooks.CallOnStart();
        Hooks.CallOnAfterFrame();
        Routines.RunEndOfFrameRoutines();
        RemoveDestroyedObjects();
        Visuals.Run();
        Ui.UpdateLayout();
        Sounds.Run();
    }

    /// <summary>Tells all components that the program was minimised or restored. The world keeps running in both cases.</summary>
    public void NotifyPause(bool isPaused)
    {
        using var _ = Enter();
        Hooks.CallOnAppPause(isPaused);
    }

    /// <summary>Destroys all objects, including those that survive a change of scene.</summary>
    public void Dispose()
    {
        using var _ = Enter();
        while (Roots.Count > 0) Roots[^1].DestroyNow();
        RemoveDestroyedObjects();
        Physics.Dispose();
        Services.Dispose();
    }

    /// <summary>Adds a new object and everything below it to the number of objects in the world.</summary>
    /// <exception cref="InvalidOperationException">Thrown if the world would have too many objects.</exception>
    internal void AddToObjectCount(SceneObject newObject)
    {
        var count = Count(newObject);
        if (ObjectCount + count > MaxObjects) throw new InvalidOperationException($"There is no room for \"{newObject.Name}\".");
        ObjectCount += count;

        static int Count(SceneObject thing)
        {
            var count = 1;
            foreach (var child in thing.ChildList) count += Count(child);
            return count;
        }
    }

    internal void Destroy(SceneObject thing)
    {
        if (thing.IsDying || !thing.IsAlive) return;
        thing.MarkAsDying();
        dying.Add(thing);
    }

    internal void Destroy(Component component)
    {
        if (component.IsDying || !component.IsAlive) return;
        component.IsDying = true;
        dyingComponents.Add(component);
    }

    internal void OnComponentDestroyed(Component component) => ComponentDestroyed?.Invoke(component);

    private void RemoveDestroyedObjects()
    {
        // Don't use foreach, because OnDestroy may add more components and objects to these lists.
        for (var i = 0; i < dyingComponents.Count; i++) dyingComponents[i].Object.Drop(dyingComponents[i]);
        dyingComponents.Clear();
        for (var i = 0; i < dying.Count; i++)
        {
            if (!dying[i].IsAlive) continue;
            dying[i].End();
            dying[i].DetachFromParent();
        }
        dying.Clear();
    }
}
