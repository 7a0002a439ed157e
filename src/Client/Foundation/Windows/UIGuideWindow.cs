namespace Client;

/// <summary>A window that explains others.</summary>
public class UIGuideWindow : UITopWindow
{
    public override void Show() => Object.IsActive = true;

    public override void Hide() => Object.IsActive = false;
}
