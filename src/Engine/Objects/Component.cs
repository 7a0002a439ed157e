namespace Engine;

/// <summary>
/// A part of a <see cref="SceneObject"/> that gives the object a look or a behaviour. Templates can set the component's public fields and
/// simple public properties.
/// </summary>
public abstract class Component
{
    private bool enabled = true;

    /// <summary>The copy of this component, while its object is being copied.</summary>
    internal Component? Copy;

    /// <summary>
    /// The settings that the template contains, which are the only ones to copy. Null for components created by code, whose settings are
    /// all copied.
    /// </summary>
    internal List<Setting>? TemplateSettings;

    public SceneObject Object { get; internal set; } = null!;

    public Transform Transform => Object.Transform;

    public World World => Object.World;

    /// <summary>
    /// Whether the component still exists. It becomes false at the end of the frame in which the component or its object is destroyed.
    /// </summary>
    public bool IsAlive { get; private set; } = true;

    /// <summary>Whether the component is switched on. It still doesn't run while its object is inactive.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value) return;
            enabled = value;
            if (IsCreated) UpdateIsRunning();
        }
    }

    /// <summary>Whether the component is enabled and its object is active.</summary>
    public bool IsRunning { get; private set; }

    internal bool IsCreated { get; private set; }

    internal bool IsStarted { get; private set; }

    /// <summary>
    /// Whether the component was destroyed in this frame. Until the frame ends, it can still be found, but it isn't updated.
    /// </summary>
    internal bool IsDying { get; set; }

    internal ComponentType Type { get; private set; } = null!;

    /// <summary>Called once, when the component's object becomes active for the first time.</summary>
    protected virtual void OnCreate() { }

    protected virtual void OnEnable() { }

    /// <summary>Called once, after the code that created the component has finished, and before its first OnStep or OnFrame.</summary>
    protected virtual void OnStart() { }

    /// <summary>Called before each physics step.</summary>
    protected virtual void OnStep() { }

    protected virtual void OnFrame() { }

    /// <summary>Called every frame after the animations, in the order of <see cref="RunsAtAttribute"/>.</summary>
    protected virtual void OnAfterFrame() { }

    protected virtual void OnDisable() { }

    protected virtual void OnDestroy() { }

    protected virtual void OnAppPause(bool paused) { }

    /// <summary>
    /// Starts a routine that stops when the component's object is deactivated or destroyed. The first part of the routine runs immediately.
    /// </summary>
    public Routine StartRoutine(System.Collections.IEnumerator steps) => World.Routines.Start(steps, Object);

    /// <summary>Returns the first component of a type on the same object, or null.</summary>
    public T? Get<T>() where T : class => Object.Get<T>();

    /// <summary>Destroys only this component at the end of the frame, not its object.</summary>
    public void Destroy() => World.Destroy(this);

    internal void Attach(SceneObject owner, ComponentType type)
    {
        Object = owner;
        Type = type;
    }

    /// <summary>Calls OnCreate, OnEnable or OnDisable if the object or the component has been switched on or off.</summary>
    internal void UpdateIsRunning()
    {
        var active = Object.IsActiveInTree && IsAlive;
        if (active && !IsCreated)
        {
            IsCreated = true;
            CallHook(Hook.Create);
            // OnCreate may have destroyed or deactivated the object.
            active = Object.IsActiveInTree && IsAlive;
        }
        var run = active && enabled;
        if (run == IsRunning) return;
        IsRunning = run;
        if (run)
        {
            World.Hooks.Add(this);
            CallHook(Hook.Enable);
        }
        else
        {
            World.Hooks.Remove(this);
            CallHook(Hook.Disable);
        }
    }

    internal void Start()
    {
        IsStarted = true;
        CallHook(Hook.Start);
    }

    /// <summary>Calls OnDisable and OnDestroy, and marks the component as destroyed.</summary>
    internal void End()
    {
        if (!IsAlive) return;
        if (IsRunning)
        {
            IsRunning = false;
            World.Hooks.Remove(this);
            CallHook(Hook.Disable);
        }
        IsAlive = false;
        if (IsCreated) CallHook(Hook.Destroy);
        World.OnComponentDestroyed(this);
    }

    /// <summary>Calls a method such as OnFrame. Exceptions are logged, so that they don't stop other components.</summary>
    internal void CallHook(Hook hook, bool isPaused = false)
    {
        if ((Type.Hooks & hook) == 0) return;
        try
        {
            switch (hook)
            {
                case Hook.Create: OnCreate(); break;
                case Hook.Enable: OnEnable(); break;
                case Hook.Start: OnStart(); break;
                case Hook.Step: OnStep(); break;
                case Hook.Frame: OnFrame(); break;
                case Hook.AfterFrame: OnAfterFrame(); break;
                case Hook.Disable: OnDisable(); break;
                case Hook.Destroy: OnDestroy(); break;
                case Hook.AppPause: OnAppPause(isPaused); break;
            }
        }
        catch (Exception failure)
        {
            World.Log.Exception(failure, this);
        }
    }
}
