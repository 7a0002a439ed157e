namespace Gallery;

public sealed class UIFriendListControllerSample : Sample
{
    public void Usual()
    {
        Crowd.AddPlayers(4);
        UIManager.Instance.OpenPopWindow(
            UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg { PlayerList = [.. GameManager.Instance.OtherPlayers.Keys] });
    }

    public void Nobody() => UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg());
}
