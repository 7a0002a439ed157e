namespace Client;

/// <summary>One line among the toasts.</summary>
public class ToastText : TimedText
{
    public Text textObj;
    public ToastTextQueue queue;

    public override void DestroySelf()
    {
        queue.OnDestroyToast(this);
        base.DestroySelf();
    }
}
