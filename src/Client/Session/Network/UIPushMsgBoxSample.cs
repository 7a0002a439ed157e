/*
 * Opens the push message window with an example text of two lines.
 */
namespace Gallery;

public sealed class UIPushMsgBoxSample : Sample
{
    public void ShowMessage() => UIManager.Instance.OpenPopWindow(UIDef.UIPushMsgBox, args: "乐园将在今晚十点进行维护，预计半小时。\n请提前下车，不要坐在摩天轮上过夜哦。");
}
