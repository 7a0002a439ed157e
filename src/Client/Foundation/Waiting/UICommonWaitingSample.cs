/*
 * Opens the waiting window with a 30-second countdown and cancel button; without a CancelAction,
 * either one merely closes it.
 */
namespace Gallery;

public sealed class UICommonWaitingSample : Sample
{
    public void ShowCountdown() =>
        UICommonWaiting.ShowUICommonWaiting(
            new UICommonWaiting.UICommonWaitingData
            {
                TitleInfo = "正在匹配对手", IsShowTime = true, IsShowCancelBtn = true, CountDownTime = 30
            });
}
