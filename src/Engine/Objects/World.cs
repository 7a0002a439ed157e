namespace Engine;

/// <summary>
/// Everything that changes: objects, clocks, routines, physics, sound, windows. Any number of worlds live side by side;
/// nothing of one is seen by another.
/// </summary>
public sealed partial class World : IDisposable
{
    /// <summary>
    /// Others say how many there are of most things: a server by its lists and its numbers. Nobody has to ask whether that can be, as
    /// whatever comes beyond this is refused. A park with fifty players in it has an eighth.
    /// </summary>
    private const int MostObjects = 50_000;

    private readonly List<SceneObject> dying = [];
    private readonly List<Component> dyingComponents = [];

    /// <param name="time">The clock behind all clocks; a test turns its own.</param>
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

    /// <summary>The player's keys go to this window, and not to another program.</summary>
    public bool HasFocus { get; set; } = true;

    /// <summary>The objects at the top.</summary>
    public IReadOnlyList<SceneObject> TopObjects => Roots;

    /// <summary>Tells of each component that has ended.</summary>
    public event Action<Component>? Ended;

    internal List<SceneObject> Roots { get; } = [];

    internal int ObjectCount { get; set; }

    internal Hooks Hooks { get; } = new();

    /// <summary>
    /// Runs one frame: the physics steps that are due, frame hooks and routines, animation, after-frame hooks, the end
    /// of what was destroyed, and the layout of the windows. Input has been read before; drawing comes after.
    /// </summary>
    public void RunFrame()
    {
        using var _ = Enter();
        Time.BeginFrame();
        Scenes.FinishLoads();
        Input.Dispatch();
        Visuals.LeaveDrawnPoses();
        while (Time.BeginStep())
        {
            Hooks.RunStarts();
            Hooks.RunSteps();
            Physics.Step(Time.Step);
            Routines.RunStep();
        }
        Hooks.RunStarts();
        Hooks.RunFrames();
        Routines.RunFrame();
        Animations.Run(Time.Delta);
        Visuals.TakeDrawnPoses();
        Hooks.RunStarts();
        Hooks.RunAfterFrames();
        Routines.RunEndOfFrame();
        EndDying();
        Visuals.Run();
        Ui.Layout();
        Sounds.Run();
    }

    /// <summary>Tells all components that the program was minimised or came back. The world runs on meanwhile.</summary>
    public void TellPause(bool paused)
    {
        using var _ = Enter();
        Hooks.TellPause(paused);
    }

    /// <summary>Ends all objects, survivors too.</summary>
    public void Dispose()
    {
        using var _ = Enter();
        while (Roots.Count > 0) Roots[^1].DestroyNow();
        EndDying();
        Physics.Dispose();
        Services.Dispose();
    }

    /// <exception cref="InvalidOperationException">There is no room for this object and all below it.</exception>
    internal void MakeRoom(SceneObject newcomer)
    {
        var count = Count(newcomer);
        if (ObjectCount + count > MostObjects) throw new InvalidOperationException($"There is no room for \"{newcomer.Name}\".");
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
        thing.MarkDying();
        dying.Add(thing);
    }

    internal void Destroy(Component component)
    {
        if (component.IsDying || !component.IsAlive) return;
        component.IsDying = true;
        dyingComponents.Add(component);
    }

    internal void TellEnded(Component component) => Ended?.Invoke(component);

    private void EndDying()
    {
        // Ending hooks may destroy more; that ends now as well.
        for (var i = 0; i < dyingComponents.Count; i++) dyingComponents[i].Object.Drop(dyingComponents[i]);
        dyingComponents.Clear();
        for (var i = 0; i < dying.Count; i++)
        {
            if (!dying[i].IsAlive) continue;
            dying[i].End();
            dying[i].Detach();
        }
        dying.Clear();
    }
}
