namespace Engine;

/// <summary>
/// A behaviour on a <see cref="SceneObject"/>. Its public fields and plain public properties are its settings:
/// templates write them and copies take them over. Running state belongs into private fields.
/// A hook costs nothing for a component that does not override it.
/// </summary>
public abstract class Component
{
    private bool enabled = true;

    /// <summary>The copy being made of this component; set only while a tree is copied.</summary>
    internal Component? Copy;

    /// <summary>The settings that a template's file writes; none for a living component, which may have changed any of its own.</summary>
    internal List<Setting>? Written;

    /// <summary>The object that carries this component.</summary>
    public SceneObject Object { get; internal set; } = null!;

    public Transform Transform => Object.Transform;

    public World World => Object.World;

    /// <summary>False from the end of the frame in which the component or its object was destroyed.</summary>
    public bool IsAlive { get; private set; } = true;

    /// <summary>Switches this component's hooks alone; its object stays active.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value) return;
            enabled = value;
            if (IsCreated) UpdateRunning();
        }
    }

    /// <summary>Enabled, on an active object, between the enable and the disable hook.</summary>
    public bool IsRunning { get; private set; }

    internal bool IsCreated { get; private set; }

    internal bool IsStarted { get; private set; }

    /// <summary>Destroyed in this frame: no more step and frame hooks, but still there until the frame ends.</summary>
    internal bool IsDying { get; set; }

    internal ComponentType Type { get; private set; } = null!;

    /// <summary>Runs inside the call that makes an active object, or inside the first activation of an inactive one.</summary>
    protected virtual void OnCreate() { }

    protected virtual void OnEnable() { }

    /// <summary>Runs once, after the creating call has returned and before any step, frame or reply reaches the component.</summary>
    protected virtual void OnStart() { }

    /// <summary>Runs once for each physics step.</summary>
    protected virtual void OnStep() { }

    protected virtual void OnFrame() { }

    /// <summary>Runs after animation, in the order given by <see cref="RunsAtAttribute"/>.</summary>
    protected virtual void OnAfterFrame() { }

    protected virtual void OnDisable() { }

    protected virtual void OnDestroy() { }

    protected virtual void OnAppPause(bool paused) { }

    /// <summary>Starts a routine that ends with this component's object. Its first stretch runs inside this call.</summary>
    public Routine StartRoutine(System.Collections.IEnumerator steps) => World.Routines.Start(steps, Object);

    /// <summary>The first component of a type on this object.</summary>
    public T? Get<T>() where T : class => Object.Get<T>();

    /// <summary>Destroys this component alone, at the end of the frame.</summary>
    public void Destroy() => World.Destroy(this);

    internal void Attach(SceneObject owner, ComponentType type)
    {
        Object = owner;
        Type = type;
    }

    /// <summary>Brings the create, enable and disable hooks up to date with the object's state.</summary>
    internal void UpdateRunning()
    {
        var active = Object.IsActiveInTree && IsAlive;
        if (active && !IsCreated)
        {
            IsCreated = true;
            Call(Hook.Create);
            // The hook may have destroyed or deactivated its own object.
            active = Object.IsActiveInTree && IsAlive;
        }
        var run = active && enabled;
        if (run == IsRunning) return;
        IsRunning = run;
        if (run)
        {
            World.Hooks.Add(this);
            Call(Hook.Enable);
        }
        else
        {
            World.Hooks.Remove(this);
            Call(Hook.Disable);
        }
    }

    internal void Start()
    {
        IsStarted = true;
        Call(Hook.Start);
    }

    /// <summary>Ends the component: disable hook, destroy hook, gone.</summary>
    internal void End()
    {
        if (!IsAlive) return;
        if (IsRunning)
        {
            IsRunning = false;
            World.Hooks.Remove(this);
            Call(Hook.Disable);
        }
        IsAlive = false;
        if (IsCreated) Call(Hook.Destroy);
        World.TellEnded(this);
    }

    /// <summary>Calls a hook; a failure in it is logged and ends that call alone.</summary>
    internal void Call(Hook hook, bool state = false)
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
                case Hook.AppPause: OnAppPause(state); break;
            }
        }
        catch (Exception failure)
        {
            World.Log.Exception(failure, this);
        }
    }
}
