/*
 * Shows two plain toasts with a gift toast between them, in the current orientation or in
 * portrait, which is set beforehand.
 */
namespace Gallery;

public sealed class ToastTextQueueSample : Sample
{
    public void ShowSeveralToasts()
    {
        ToastTextQueue.ToastText("小鸟 进入了语音房", 5);
        ToastTextQueue.ToastText("企鹅 送给 熊猫 一束满天星 ×99", 5, ToastTextQueue.TYPE.GIFT);
        ToastTextQueue.ToastText("许愿成功", 5);
    }

    public void ShowToastsInPortraitMode()
    {
        World.Current.Surface.IsPortrait = true;
        ShowSeveralToasts();
    }
}
