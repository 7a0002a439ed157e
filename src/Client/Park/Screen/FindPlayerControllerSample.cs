/*
 * Opens the player search window, either after adding a crowd or without adding anyone.
 */
namespace Gallery;

public sealed class FindPlayerControllerSample : Sample
{
    public void ShowWindow()
    {
        Crowd.AddPlayers();
        UIManager.Instance.OpenPopWindow(UIDef.UIFindPlayer);
    }

    public void ShowNoResults() => UIManager.Instance.OpenPopWindow(UIDef.UIFindPlayer);
}
