/*
 * Opens message boxes with one, two and three buttons; the labels are split at "|", and the last
 * one becomes the button that Escape clicks.
 */
namespace Gallery;

public sealed class UIMsgBoxSample : Sample
{
    public void ShowQuestion() => UIManager.Instance.ShowMsgBox("确定要离开乐园吗？", "离开|再玩一会");

    public void ShowOneButton() => UIManager.Instance.ShowMsgBox("网络连接已断开，请重新登录。", "确定", title: "温馨提示");

    public void ShowParkAddresses() => UIManager.Instance.ShowMsgBox(UIParkNoticeSample.Opened, "复制地址|好的");

    public void ShowLongText() =>
        UIManager.Instance.ShowMsgBox(string.Concat(Enumerable.Repeat("活动开始前，请先和伙伴们一起到广场集合；", 6)), "参加|稍后提醒我|不再提醒");
}
