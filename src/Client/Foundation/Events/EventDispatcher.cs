namespace Client;

/// <summary>
/// Calls everybody who listens to a name, at once. Listeners and dispatches of a name agree on the types of its
/// arguments exactly; a dispatch that doesn't reaches nobody.
/// </summary>
public sealed class EventDispatcher : Singleton<EventDispatcher>, IOnClear
{
    private readonly Dictionary<string, Delegate> eventTable = [];

    public void AddListener(string eventName, Callback handler) => Add(eventName, handler);

    public void AddListener<T>(string eventName, Callback<T> handler) => Add(eventName, handler);

    public void AddListener<T, U>(string eventName, Callback<T, U> handler) => Add(eventName, handler);

    public void AddListener<T, U, V>(string eventName, Callback<T, U, V> handler) => Add(eventName, handler);

    public void RemoveListener(string eventType, Callback handler) => Remove(eventType, handler);

    public void RemoveListener<T>(string eventType, Callback<T> handler) => Remove(eventType, handler);

    public void RemoveListener<T, U>(string eventType, Callback<T, U> handler) => Remove(eventType, handler);

    public void RemoveListener<T, U, V>(string eventType, Callback<T, U, V> handler) => Remove(eventType, handler);

    public void DispatchEvent(string eventType) => Find<Callback>(eventType)?.Invoke();

    public void DispatchEvent<T>(string eventType, T arg1) => Find<Callback<T>>(eventType)?.Invoke(arg1);

    public void DispatchEvent<T, U>(string eventType, T arg1, U arg2) => Find<Callback<T, U>>(eventType)?.Invoke(arg1, arg2);

    public void DispatchEvent<T, U, V>(string eventType, T arg1, U arg2, V arg3) =>
        Find<Callback<T, U, V>>(eventType)?.Invoke(arg1, arg2, arg3);

    public void OnClear() => eventTable.Clear();

    private void Add(string name, Delegate handler)
    {
        // Combining refuses a handler of another type and leaves the old list untouched.
        eventTable[name] = Delegate.Combine(eventTable.GetValueOrDefault(name), handler);
    }

    private void Remove(string name, Delegate handler)
    {
        if (!eventTable.TryGetValue(name, out var handlers)) return;
        if (Delegate.Remove(handlers, handler) is { } left) eventTable[name] = left;
        else eventTable.Remove(name);
    }

    private T? Find<T>(string name) where T : Delegate => eventTable.GetValueOrDefault(name) as T;
}
