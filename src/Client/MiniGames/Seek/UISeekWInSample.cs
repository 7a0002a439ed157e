/*
 * Opens the win, lose and exit windows on demand; before the win window, it also loads the tables.
 */
namespace Gallery;

public sealed class UISeekWInSample : Sample
{
    public void Won()
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(UIDef.FindSomethingWin);
    }

    public void Lost() => UIManager.Instance.OpenPopWindow(UIDef.FindSomethingLose);

    public void ShowLeaveQuestion() => UIManager.Instance.OpenPopWindow(UIDef.FindSomethingExit);
}
