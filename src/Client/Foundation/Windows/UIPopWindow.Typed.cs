namespace Client;

/// <summary>A <see cref="UIPopWindow"/> that is opened with an argument of a certain type.</summary>
public abstract class UIPopWindow<TArg> : UIPopWindow
{
    public sealed override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        OnOpened(WindowArgument.Convert<TArg>(this, arg));
    }

    protected abstract void OnOpened(TArg? arg);
}
