/*
 * Opens a common notice with a title and two buttons, whose labels "|" separates.
 */
namespace Gallery;

public sealed class CommonNoticeControllerSample : Sample
{
    public void ShowNotice() => UIManager.Instance.OpenPopWindow(
        UIDef.UICommonNotice, null,
        new CommonNoticeController.CommonNoticeArg { title = "乐园公告", content = "今晚八点，广场有烟火表演。", btnText = "好的|忽略" });
}
