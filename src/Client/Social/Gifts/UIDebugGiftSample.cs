/*
 * Loads the tables in which the window looks up its gift ids, then opens it.
 */
namespace Gallery;

public sealed class UIDebugGiftSample : Sample
{
    public void ShowWindow()
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(
            UIDef.UIDebugGift, args: new UIDebugGift.Arg([null, null], ["小满", "大熊"], [1, 2], [100001, 100002, 100003]));
    }
}
