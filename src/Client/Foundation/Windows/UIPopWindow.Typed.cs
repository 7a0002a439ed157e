namespace Client;

/// <summary>A <see cref="UIPopWindow"/> that says what it opens with.</summary>
public abstract class UIPopWindow<TArg> : UIPopWindow
{
    public sealed override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        OnOpened(WindowArgument.Of<TArg>(this, arg));
    }

    protected abstract void OnOpened(TArg? arg);
}
