/*
 * Reports its end to the queue before destroying itself.
 */
namespace Client;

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
