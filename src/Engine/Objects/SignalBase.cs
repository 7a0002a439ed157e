namespace Engine;

/// <summary>Holds the event handlers that a template has set. They stay when code removes all listeners.</summary>
public abstract class SignalBase
{
    private List<Binding>? bindings;

    public IReadOnlyList<Binding> Bindings => bindings ?? (IReadOnlyList<Binding>)[];

    public void AddBinding(Binding binding) => (bindings ??= []).Add(binding);

    internal SignalBase CopyWithBindings()
    {
        var copy = (SignalBase)Activator.CreateInstance(GetType())!;
        if (bindings is not null) copy.bindings = bindings.ConvertAll(binding => binding.Copy());
        return copy;
    }

    private protected void InvokeBindings()
    {
        if (bindings is null) return;
        for (var i = 0; i < bindings.Count; i++) bindings[i].Invoke();
    }
}
