namespace Client;

/// <summary>A <see cref="UISubPopWindow"/> that says what it opens with.</summary>
public abstract class UISubPopWindow<TArg> : UISubPopWindow
{
    public sealed override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        OnOpened(WindowArgument.Of<TArg>(this, arg));
    }

    protected abstract void OnOpened(TArg? arg);
}
