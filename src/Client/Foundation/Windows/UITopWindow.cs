namespace Client;

/// <summary>A window without ceremony, on a layer of its choice: main screens, panels, toasts, loading views.</summary>
public class UITopWindow : UIBase
{
    [NotASetting]
    public object? m_OpenArg;

    public override void Open(object? arg)
    {
        m_OpenArg = arg;
        Object.IsActive = true;
        OnOpened(arg);
    }
}
