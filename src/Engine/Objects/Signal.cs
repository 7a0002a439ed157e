namespace Engine;

/// <summary>Something that happens to a control: template bindings hear it first, then the listeners added by code.</summary>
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

/// <inheritdoc cref="Signal"/>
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
