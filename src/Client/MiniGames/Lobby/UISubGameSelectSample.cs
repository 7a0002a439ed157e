/*
 * Loads the tables, then opens the window for choosing mini-games.
 */
namespace Gallery;

public sealed class UISubGameSelectSample : Sample
{
    public void ShowGames()
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(UIDef.UISubGameSelect);
    }
}
