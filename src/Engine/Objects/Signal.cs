namespace Engine;

/// <summary>An event of a UI control, such as a click. Handlers from the template run first, then those that were added by code.</summary>
public sealed class Signal : SignalBase
{
    private Action? listeners;

    public void Add(Action listener) => listeners += listener;

    public void Remove(Action listener) => listeners -= listener;

    public void RemoveAll() => listeners = null;

    public void Invoke()
    {
        InvokeBindings();
        listeners?.Invoke();
    }
}

/// <summary>An event of a UI control that passes on a value, such as the new text of a text field.</summary>
public sealed class Signal<T> : SignalBase
{
    private Action<T>? listeners;

    public void Add(Action<T> listener) => listeners += listener;

    public void Remove(Action<T> listener) => listeners -= listener;

    public void RemoveAll() => listeners = null;

    public void Invoke(T value)
    {
        InvokeBindings();
        listeners?.Invoke(value);
    }
}
