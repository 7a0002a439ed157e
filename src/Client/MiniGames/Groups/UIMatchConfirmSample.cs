/*
 * Opens a pop window whose argument is server time plus 9,400 ms.
 */
namespace Gallery;

public sealed class UIMatchConfirmSample : Sample
{
    public void ShowQuestion() =>
        UIManager.Instance.OpenPopWindow(UIDef.UIMatchConfrim, args: TimeUtil.GetServerTimeStampToMilliseconds() + 9_400);
}
