namespace Client;

/// <summary>
/// Keeps a list of the objects to clear when the game quits or returns to its start scene. The type is <see cref="IOnClear"/> for services,
/// and <see cref="IClearable"/> for other objects.
/// </summary>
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

    /// <param name="release">Clears the object, and removes it from the world.</param>
    public static void Add(T obj, Action release) => Instances.TryAdd(obj, release);

    public static void Remove(T obj)
    {
        if (Instances.Remove(obj, out var release)) release();
    }

    /// <summary>Clears all objects in the order in which they were added.</summary>
    /// <param name="keepHandleBySelf">Whether to keep the objects that survive a return to the start scene.</param>
    public static void ClearAll(bool keepHandleBySelf)
    {
        var instances = Instances;
        var chosen = instances.Keys.Where(obj => !keepHandleBySelf || obj is not ISurvivesSoftClear { HandleBySelf: true }).ToList();
        foreach (var obj in chosen)
        {
            // Clearing one object may already have removed another.
            if (!instances.TryGetValue(obj, out var release)) continue;
            release();
            instances.Remove(obj);
        }
    }
}
