/*
 * Loads the tables first, because the emoji window reads its rows from them.
 */
namespace Gallery;

public sealed class SendEmojiControllerSample : Sample
{
    public void ShowWindow()
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(UIDef.UISendEmoji);
    }
}
