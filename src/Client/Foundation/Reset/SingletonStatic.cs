namespace Client;

/// <summary>
/// The state that a class would keep in static fields, as one object of the current world. A window that exists at
/// most once puts itself here.
/// </summary>
public static class SingletonStatic<T> where T : class, IClearable, new()
{
    public static T Instance
    {
        get
        {
            if (Held is { } held) return held;
            var made = new T();
            SetInstance(made);
            return made;
        }
    }

    /// <summary>The held object, or none: a way to look without making one.</summary>
    public static T? Held => (T?)World.Current.Services.Get<Holder>();

    public static T GetInstance() => Instance;

    public static bool CheckNull() => Held is null;

    public static void SetInstance(T obj)
    {
        World.Current.Services.Set<Holder>(obj);
        AutoStatic<IClearable>.Add(obj, Release);
    }

    public static bool IsObj(T? obj) => Held == obj;

    public static void Release()
    {
        if (Held is not { } held) return;
        World.Current.Services.Set<Holder>(null);
        held.Clear();
    }

    public static void Clear()
    {
        if (Held is { } held) AutoStatic<IClearable>.Remove(held);
    }

    private sealed class Holder;
}
