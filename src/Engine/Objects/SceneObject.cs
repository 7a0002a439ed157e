namespace Engine;

/// <summary>
/// An object in the world. It has a <see cref="Transform"/>, an ordered list of children, and components that give it a look and a
/// behaviour.
/// </summary>
public sealed partial class SceneObject
{
    private readonly List<SceneObject> children = [];
    private readonly List<Component> components = [];
    private bool isActive = true;

    /// <summary>The copy of this object, while it is being copied.</summary>
    internal SceneObject? Copy;

    /// <summary>Creates an empty, active object at the top level of the current world.</summary>
    public SceneObject(string name) : this(name, World.Current) => EnterWorld(null);

    /// <summary>Creates an object without adding it to the world.</summary>
    /// <param name="world">The world to which the object will be added, or null for objects in templates.</param>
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
            // Report a new layer like a movement. Otherwise, the object would still be drawn together with models on its old layer.
            Transform.MarkMoved();
        }
    }

    public World World { get; private set; }

    public Transform Transform { get; }

    public SceneObject? Parent { get; private set; }

    public IReadOnlyList<SceneObject> Children => children;

    /// <summary>The same list as <see cref="Children"/>, for loops that must not allocate memory.</summary>
    internal List<SceneObject> ChildList => children;

    public IReadOnlyList<Component> Components => components;

    /// <summary>The same list as <see cref="Components"/>, for loops that must not allocate memory.</summary>
    internal List<Component> ComponentList => components;

    /// <summary>Whether the object still exists. It becomes false at the end of the frame in which the object is destroyed.</summary>
    public bool IsAlive { get; private set; } = true;

    /// <summary>
    /// Whether the object was destroyed in this frame. Until the frame ends, it can still be found, but physics and layouts ignore it.
    /// </summary>
    public bool IsDying { get; private set; }

    /// <summary>Whether the object stays when another scene is loaded. It only has an effect at the top level of the world.</summary>
    public bool SurvivesScenes { get; set; }

    /// <summary>Whether the object itself is switched on. It is still inactive if one of its parents is.</summary>
    public bool IsActive
    {
        get => isActive;
        set
        {
            if (isActive == value) return;
            isActive = value;
            if (World is not null && (Parent is null || Parent.IsActiveInTree)) UpdateIsActiveInTree();
        }
    }

    /// <summary>Whether the object and all of its parents are active.</summary>
    public bool IsActiveInTree { get; private set; }

    /// <summary>The object's index among its parent's children. In the UI, later children are drawn over earlier ones.</summary>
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

    /// <summary>Raised when a child is added, removed, reordered, or switched on or off.</summary>
    public event Action? ChildrenChanged;

    private List<SceneObject> Siblings => Parent?.children ?? World.Roots;

    /// <summary>Returns whether this is the given object, or is below it in the object tree.</summary>
    public bool IsPartOf(SceneObject other)
    {
        for (var at = this; at is not null; at = at.Parent)
            if (at == other) return true;
        return false;
    }

    /// <summary>Adds a component. If the object is active, the component's OnCreate and OnEnable run before this method returns.</summary>
    public T Add<T>() where T : Component, new() => (T)Add(ComponentType.GetFor(typeof(T)));

    public Component Add(Type type) => Add(ComponentType.GetFor(type));

    internal Component Add(ComponentType type)
    {
        var component = AddWithoutHooks(type);
        if (IsActiveInTree) component.UpdateIsRunning();
        return component;
    }

    /// <summary>Adds a component. Its OnCreate and OnEnable are called later, when the whole object tree is complete.</summary>
    internal Component AddWithoutHooks(ComponentType type)
    {
        var component = type.CreateComponent();
        component.Attach(this, type);
        components.Add(component);
        return component;
    }

    /// <summary>Makes the object a child of another one, or moves it to the top level of the world if the parent is null.</summary>
    /// <param name="keepPlace">Whether the object keeps its position, rotation and size in the world, instead of those relative to its
    /// parent.</param>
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
        if (keepPlace) Transform.SetWorldTransform(position, rotation, scale);
        before?.ChildrenChanged?.Invoke();
        parent?.ChildrenChanged?.Invoke();
        UpdateIsActiveInTree();
    }

    /// <summary>Destroys the object and everything below it at the end of the frame.</summary>
    public void Destroy() => World.Destroy(this);

    /// <summary>Destroys the object and everything below it immediately.</summary>
    public void DestroyNow()
    {
        if (!IsAlive) return;
        MarkAsDying();
        End();
        DetachFromParent();
    }

    /// <summary>Sets the layer of the object and everything below it.</summary>
    public void SetLayerRecursively(Layer layer)
    {
        Layer = layer;
        foreach (var child in children) child.SetLayerRecursively(layer);
    }

    public override string ToString() => Path;

    internal void MarkAsDying()
    {
        if (IsDying) return;
        IsDying = true;
        foreach (var component in components) component.IsDying = true;
        foreach (var child in children) child.MarkAsDying();
        Parent?.ChildrenChanged?.Invoke();
        Dying?.Invoke();
    }

    /// <summary>Raised as soon as the object is marked for destruction, so that its colliders leave the physics simulation.</summary>
    internal event Action? Dying;

    /// <summary>Calls OnDisable and OnDestroy on all components in the object tree, children first.</summary>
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

    internal void DetachFromParent()
    {
        Siblings.Remove(this);
        Parent?.ChildrenChanged?.Invoke();
    }

    internal void Drop(Component component)
    {
        component.End();
        components.Remove(component);
    }

    /// <summary>Adds a child while an object tree is being built. OnCreate and OnEnable are called later.</summary>
    internal void AddWithoutHooks(SceneObject child)
    {
        child.Parent = this;
        children.Add(child);
    }

    /// <summary>Adds a complete object tree to the world. Its components' OnCreate and OnEnable run before this method returns.</summary>
    /// <exception cref="InvalidOperationException">Thrown if the world would have too many objects.</exception>
    internal void EnterWorld(SceneObject? parent)
    {
        World.AddToObjectCount(this);
        Parent = parent;
        Siblings.Add(this);
        Parent?.ChildrenChanged?.Invoke();
        UpdateIsActiveInTree();
    }

    /// <summary>Activates or deactivates the components and children, after this object or a parent has been switched on or off.</summary>
    private void UpdateIsActiveInTree()
    {
        var active = isActive && IsAlive && (Parent is null || Parent.IsActiveInTree);
        if (active == IsActiveInTree) return;
        IsActiveInTree = active;
        Parent?.ChildrenChanged?.Invoke();
        // Don't use foreach, because the called methods may add or remove components and children.
        for (var i = 0; i < components.Count && IsActiveInTree == active; i++) components[i].UpdateIsRunning();
        for (var i = 0; i < children.Count && IsActiveInTree == active; i++) children[i].UpdateIsActiveInTree();
        if (!active) World.Routines.StopAll(this);
    }
}
