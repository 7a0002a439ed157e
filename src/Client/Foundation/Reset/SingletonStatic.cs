namespace Client;

/// <summary>Stores one object of a type in each game world. Use it instead of static fields.</summary>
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

    /// <summary>The stored object, or null. It isn't created automatically.</summary>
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
