namespace Client;

/// <summary>A service that exists once in each running game. It is created when it is first used.</summary>
public abstract class Singleton<T> : ISurvivesSoftClear where T : class, IOnClear, new()
{
    public static T Instance
    {
        get
        {
            var services = World.Current.Services;
            if (services.Get<Singleton<T>>() is T held) return held;
            var made = new T();
            services.Set<Singleton<T>>(made);
            AutoStatic<IOnClear>.Add(made, Release);
            return made;
        }
    }

    public virtual bool HandleBySelf => false;

    private static T? Held => (T?)World.Current.Services.Get<Singleton<T>>();

    /// <summary>Returns whether the service doesn't exist yet, without creating it.</summary>
    public static bool CheckNull() => Held is null;

    public static bool IsObj(T? obj) => Held == obj;

    public static void Release()
    {
        if (Held is not { } held) return;
        World.Current.Services.Set<Singleton<T>>(null);
        held.OnClear();
        EventDispatcher.RemoveListenersOf(held);
    }

    public static void Clear()
    {
        if (Held is { } held) AutoStatic<IOnClear>.Remove(held);
    }
}
