/*
 * Opens the list for choosing players, either with a few players or with none.
 */
namespace Gallery;

public sealed class UIFriendListControllerSample : Sample
{
    public void ShowPlayers()
    {
        Crowd.AddPlayers(4);
        // Passes a new list, because the window reorders and clears the one it gets.
        UIManager.Instance.OpenPopWindow(
            UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg { PlayerList = [.. GameManager.Instance.OtherPlayers.Keys] });
    }

    public void ShowWithoutPlayers() =>
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg());
}
