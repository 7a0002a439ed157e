namespace Engine;

/// <summary>
/// A named thing in the world: a place (<see cref="Transform"/>), an ordered list of children and the components that
/// give it a look and a behaviour.
/// </summary>
public sealed partial class SceneObject
{
    private readonly List<SceneObject> children = [];
    private readonly List<Component> components = [];
    private bool isActive = true;

    /// <summary>The copy being made of this object; set only while a tree is copied.</summary>
    internal SceneObject? Copy;

    /// <summary>An active, empty object at the top of the current world.</summary>
    public SceneObject(string name) : this(name, World.Current) => Enter(null);

    /// <summary>An object that is not in the world yet, or never will be, as a template's original (no world).</summary>
    internal SceneObject(string name, World? world)
    {
        Name = name;
        World = world!;
        Transform = new Transform(this);
    }

    public string Name { get; set; }

    public string Tag { get; set; } = "";

    public Layer Layer
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            // Who keeps the object by its place keeps it by its layer as well.
            Transform.MarkMoved();
        }
    }

    public World World { get; private set; }

    public Transform Transform { get; }

    public SceneObject? Parent { get; private set; }

    public IReadOnlyList<SceneObject> Children => children;

    /// <summary>The children for loops that must not allocate.</summary>
    internal List<SceneObject> ChildList => children;

    public IReadOnlyList<Component> Components => components;

    /// <summary>The components for loops that must not allocate.</summary>
    internal List<Component> ComponentList => components;

    /// <summary>False from the end of the frame in which the object was destroyed.</summary>
    public bool IsAlive { get; private set; } = true;

    /// <summary>Destroyed in this frame: still found and counted, but out of physics, layout and frame hooks.</summary>
    public bool IsDying { get; private set; }

    /// <summary>Stays when another scene is loaded. Counts for objects at the top.</summary>
    public bool SurvivesScenes { get; set; }

    /// <summary>The object's own switch; hidden parents hide it too.</summary>
    public bool IsActive
    {
        get => isActive;
        set
        {
            if (isActive == value) return;
            isActive = value;
            if (World is not null && (Parent is null || Parent.IsActiveInTree)) UpdateActive();
        }
    }

    /// <summary>Active, with all its parents.</summary>
    public bool IsActiveInTree { get; private set; }

    /// <summary>The place among its siblings; later ones are drawn over earlier ones.</summary>
    public int ChildIndex
    {
        get => Siblings.IndexOf(this);
        set
        {
            var siblings = Siblings;
            var index = siblings.IndexOf(this);
            value = Math.Clamp(value, 0, siblings.Count - 1);
            if (index == value) return;
            siblings.RemoveAt(index);
            siblings.Insert(value, this);
            Parent?.ChildrenChanged?.Invoke();
        }
    }

    /// <summary>Raised when a child comes, goes or moves, for layouts.</summary>
    public event Action? ChildrenChanged;

    private List<SceneObject> Siblings => Parent?.children ?? World.Roots;

    /// <summary>It is the other one, or hangs somewhere below it.</summary>
    public bool IsBelow(SceneObject other)
    {
        for (var at = this; at is not null; at = at.Parent)
            if (at == other) return true;
        return false;
    }

    /// <summary>Adds a component; on an active object its create and enable hooks run inside this call.</summary>
    public T Add<T>() where T : Component, new() => (T)Add(ComponentType.Of(typeof(T)));

    public Component Add(Type type) => Add(ComponentType.Of(type));

    internal Component Add(ComponentType type)
    {
        var component = AddSilently(type);
        if (IsActiveInTree) component.UpdateRunning();
        return component;
    }

    /// <summary>Adds a component whose hooks run later, with those of the whole tree.</summary>
    internal Component AddSilently(ComponentType type)
    {
        var component = type.Create();
        component.Attach(this, type);
        components.Add(component);
        return component;
    }

    /// <summary>Moves the object under another one, or to the top of the world for none.</summary>
    /// <param name="keepPlace">Keep the pose in the world; else the pose within the parent.</param>
    public void SetParent(SceneObject? parent, bool keepPlace = false)
    {
        if (parent == Parent) return;
        for (var above = parent; above is not null; above = above.Parent)
            if (above == this) throw new ArgumentException($"\"{Name}\" can't stand under its own child \"{parent!.Name}\".");

        var (position, rotation, scale) = (Transform.Position, Transform.Rotation, Transform.Scale);
        var before = Parent;
        Siblings.Remove(this);
        Parent = parent;
        Siblings.Add(this);
        Transform.MarkMoved();
        if (keepPlace) Transform.Place(position, rotation, scale);
        before?.ChildrenChanged?.Invoke();
        parent?.ChildrenChanged?.Invoke();
        UpdateActive();
    }

    /// <summary>Destroys the object and all below it at the end of the frame.</summary>
    public void Destroy() => World.Destroy(this);

    /// <summary>Destroys the object and all below it inside this call.</summary>
    public void DestroyNow()
    {
        if (!IsAlive) return;
        MarkDying();
        End();
        Detach();
    }

    /// <summary>Sets a layer on the object and all below it.</summary>
    public void SetLayerBelow(Layer layer)
    {
        Layer = layer;
        foreach (var child in children) child.SetLayerBelow(layer);
    }

    public override string ToString() => Path;

    internal void MarkDying()
    {
        if (IsDying) return;
        IsDying = true;
        foreach (var component in components) component.IsDying = true;
        foreach (var child in children) child.MarkDying();
        Parent?.ChildrenChanged?.Invoke();
        Dying?.Invoke();
    }

    /// <summary>Raised at the call that destroys the object, while it can still be found. Colliders leave physics here.</summary>
    internal event Action? Dying;

    /// <summary>Runs the ending hooks of the whole tree, children first.</summary>
    internal void End()
    {
        if (!IsAlive) return;
        for (var i = children.Count - 1; i >= 0; i--) children[i].End();
        for (var i = components.Count - 1; i >= 0; i--) components[i].End();
        IsAlive = false;
        World.ObjectCount--;
        IsActiveInTree = false;
        World.Routines.StopAll(this);
    }

    internal void Detach()
    {
        Siblings.Remove(this);
        Parent?.ChildrenChanged?.Invoke();
    }

    internal void Drop(Component component)
    {
        component.End();
        components.Remove(component);
    }

    /// <summary>Adds a child while a tree is being built, before any of its hooks run.</summary>
    internal void AddSilently(SceneObject child)
    {
        child.Parent = this;
        children.Add(child);
    }

    /// <summary>Puts a finished tree into the world; its create and enable hooks run inside this call.</summary>
    /// <exception cref="InvalidOperationException">The world is full.</exception>
    internal void Enter(SceneObject? parent)
    {
        World.MakeRoom(this);
        Parent = parent;
        Siblings.Add(this);
        Parent?.ChildrenChanged?.Invoke();
        UpdateActive();
    }

    /// <summary>Brings this object and all below it up to date with the switches above them.</summary>
    private void UpdateActive()
    {
        var active = isActive && IsAlive && (Parent is null || Parent.IsActiveInTree);
        if (active == IsActiveInTree) return;
        IsActiveInTree = active;
        Parent?.ChildrenChanged?.Invoke();
        // Hooks may add or remove; what they add is brought up to date by its own call.
        for (var i = 0; i < components.Count && IsActiveInTree == active; i++) components[i].UpdateRunning();
        for (var i = 0; i < children.Count && IsActiveInTree == active; i++) children[i].UpdateActive();
        if (!active) World.Routines.StopAll(this);
    }
}
