namespace Client;

/// <summary>A component that can exist only once. A second one destroys itself.</summary>
public abstract class SingletonComponent<T> : Component where T : SingletonComponent<T>
{
    private bool hasDestroyed;

    private protected static T? Held
    {
        get => ((T?)World.Current.Services.Get<T>()) is { IsAlive: true } held ? held : null;
        set => World.Current.Services.Set<T>(value);
    }

    /// <summary>Returns whether the component doesn't exist yet, without creating it.</summary>
    public static bool CheckNull() => Held is null;

    public virtual void OnClear() { }

    /// <summary>Discards the component's state at once, and destroys its object at the end of the frame.</summary>
    public virtual void Clear()
    {
        if (hasDestroyed) return;
        hasDestroyed = true;
        OnClear();
        Object.Destroy();
    }

    protected override void OnCreate()
    {
        hasDestroyed = false;
        if (Held is { } held && held != this)
        {
            hasDestroyed = true;
            Object.Destroy();
            return;
        }
        Held = (T)this;
        OnHeld();
    }

    protected override void OnDestroy()
    {
        if (World.Services.Get<T>() == this) World.Services.Set<T>(null);
    }

    private protected virtual void OnHeld() { }
}
