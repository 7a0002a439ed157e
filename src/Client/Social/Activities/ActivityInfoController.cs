namespace Client;

/// <summary>Explains the contest that runs in a picture.</summary>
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
