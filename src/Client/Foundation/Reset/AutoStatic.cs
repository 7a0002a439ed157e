namespace Client;

/// <summary>The objects of one kind that a clear of the current world releases.</summary>
/// <typeparam name="T"><see cref="IOnClear"/> for services, <see cref="IClearable"/> for class state.</typeparam>
public static class AutoStatic<T> where T : class
{
    private static OrderedDictionary<T, Action> Instances
    {
        get
        {
            var services = World.Current.Services;
            if (services.Get<OrderedDictionary<T, Action>>() is OrderedDictionary<T, Action> known) return known;
            var made = new OrderedDictionary<T, Action>(ReferenceEqualityComparer.Instance);
            services.Set<OrderedDictionary<T, Action>>(made);
            return made;
        }
    }

    /// <param name="release">Empties the object's holder and clears the object.</param>
    public static void Add(T obj, Action release) => Instances.TryAdd(obj, release);

    public static void Remove(T obj)
    {
        if (Instances.Remove(obj, out var release)) release();
    }

    /// <summary>Releases all objects that are held now, in the order in which they came.</summary>
    /// <param name="keepHandleBySelf">Spare those that survive a soft clear.</param>
    public static void ClearAll(bool keepHandleBySelf)
    {
        var instances = Instances;
        var chosen = instances.Keys.Where(obj => !keepHandleBySelf || obj is not ISurvivesSoftClear { HandleBySelf: true }).ToList();
        foreach (var obj in chosen)
        {
            // One object's clear may have released another.
            if (!instances.TryGetValue(obj, out var release)) continue;
            release();
            instances.Remove(obj);
        }
    }
}
