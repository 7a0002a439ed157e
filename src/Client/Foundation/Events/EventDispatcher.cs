/*
 * Keeps one combined delegate per event name, and calls it when the event is dispatched. A second
 * index, by the object that each handler belongs to, lets all handlers of a destroyed component be
 * removed at once. Adding and removing a listener must therefore update both tables. Listeners
 * that join or leave during a dispatch only affect the next one, because delegates are immutable.
 */
namespace Client;

/// <summary>
/// Calls all listeners of a named event immediately. The build fails if their parameters don't match the event's arguments.
/// </summary>
public sealed class EventDispatcher : Singleton<EventDispatcher>, IOnClear
{
    private readonly Dictionary<string, Delegate> eventTable = [];

    /// <summary>The events that each object listens to.</summary>
    private readonly Dictionary<object, List<(string Name, Delegate Handler)>> held = new(ReferenceEqualityComparer.Instance);
    /// <summary>
    /// Kept so that OnClear unsubscribes from the same world that the constructor subscribed to,
    /// whatever the current world is by then.
    /// </summary>
    private readonly World world = World.Current;

    public EventDispatcher() => world.ComponentDestroyed += RemoveListenersOf;

    /// <summary>Stops an object from listening to any events.</summary>
    public static void RemoveListenersOf(object listener)
    {
        if (CheckNull() || !Instance.held.Remove(listener, out var handlers)) return;
        // The object's entry has already left the index, and Drop changes only the event table, so
        // this list stays unchanged during the loop.
        foreach (var (name, handler) in handlers) Instance.Drop(name, handler);
    }

    public void AddListener(string eventName, Callback handler) => Add(eventName, handler);

    public void AddListener<T>(string eventName, Callback<T> handler) => Add(eventName, handler);

    public void AddListener<T, U>(string eventName, Callback<T, U> handler) => Add(eventName, handler);

    public void AddListener<T, U, V>(string eventName, Callback<T, U, V> handler) => Add(eventName, handler);

    public void RemoveListener(string eventType, Callback handler) => Remove(eventType, handler);

    public void RemoveListener<T>(string eventType, Callback<T> handler) => Remove(eventType, handler);

    public void RemoveListener<T, U>(string eventType, Callback<T, U> handler) => Remove(eventType, handler);

    public void RemoveListener<T, U, V>(string eventType, Callback<T, U, V> handler) => Remove(eventType, handler);

    public void DispatchEvent(string eventType) => FindHandlers<Callback>(eventType)?.Invoke();

    public void DispatchEvent<T>(string eventType, T arg1) => FindHandlers<Callback<T>>(eventType)?.Invoke(arg1);

    public void DispatchEvent<T, U>(string eventType, T arg1, U arg2) => FindHandlers<Callback<T, U>>(eventType)?.Invoke(arg1, arg2);

    public void DispatchEvent<T, U, V>(string eventType, T arg1, U arg2, V arg3) =>
        FindHandlers<Callback<T, U, V>>(eventType)?.Invoke(arg1, arg2, arg3);

    public void OnClear()
    {
        world.ComponentDestroyed -= RemoveListenersOf;
        eventTable.Clear();
        held.Clear();
    }

    private void Add(string eventName, Delegate handler)
    {
        // This throws an exception if the handler has the wrong type. The other handlers stay registered.
        eventTable[eventName] = Delegate.Combine(eventTable.GetValueOrDefault(eventName), handler);
        // Static methods have no target, so they aren't indexed and stay until RemoveListener or
        // OnClear. A lambda that captures local variables is indexed under its closure, not under
        // the component that created it.
        if (handler.Target is not { } listener) return;
        if (held.TryGetValue(listener, out var handlers)) handlers.Add((eventName, handler));
        else held[listener] = [(eventName, handler)];
    }

    private void Remove(string eventName, Delegate handler)
    {
        // Removes one entry only. A handler that was added twice is called twice, and must be
        // removed twice.
        if (handler.Target is { } listener && held.TryGetValue(listener, out var known)) known.Remove((eventName, handler));
        Drop(eventName, handler);
    }

    private void Drop(string eventName, Delegate handler)
    {
        if (!eventTable.TryGetValue(eventName, out var handlers)) return;
        // The result is null once the last handler has gone, and then the name is deleted too.
        if (Delegate.Remove(handlers, handler) is { } left) eventTable[eventName] = left;
        else eventTable.Remove(eventName);
    }

    /// <summary>
    /// Gives null for an unknown name, and also if the handlers have another delegate type, so such
    /// a dispatch calls nobody.
    /// </summary>
    private T? FindHandlers<T>(string name) where T : Delegate => eventTable.GetValueOrDefault(name) as T;
}
