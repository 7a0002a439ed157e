namespace Client;

/// <summary>A window that can be visible together with others, such as a main screen, a toast or a loading screen.</summary>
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
