namespace Client;

/// <summary>A window with a picture that explains the rules of the current contest.</summary>
public sealed class ActivityInfoController : UISubPopWindow
{
    public Image imageContent;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (ActivityManager.Instance.GetCurrentActivity() is { } activity)
            Util.LoadAndSetImageSprite(imageContent, activity.GetActivityInfoImgPath());
    }

    public void OnClickOK() => Close();
}
