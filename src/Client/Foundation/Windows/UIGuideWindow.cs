namespace Client;

/// <summary>A window with instructions on how to use other windows.</summary>
public class UIGuideWindow : UITopWindow
{
    public override void Show() => Object.IsActive = true;

    public override void Hide() => Object.IsActive = false;
}
