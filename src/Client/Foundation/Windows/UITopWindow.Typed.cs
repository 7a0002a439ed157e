namespace Client;

/// <summary>A <see cref="UITopWindow"/> that is opened with an argument of a certain type.</summary>
public abstract class UITopWindow<TArg> : UITopWindow
{
    public sealed override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        OnOpened(WindowArgument.Convert<TArg>(this, arg));
    }

    protected abstract void OnOpened(TArg? arg);
}
