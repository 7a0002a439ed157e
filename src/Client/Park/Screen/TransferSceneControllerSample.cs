/*
 * Shows the travel window in the gallery, either alone or after starting to open the park.
 */
namespace Gallery;

public sealed class TransferSceneControllerSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene);

    public void ShowWindowInOpenPark()
    {
        ClientSettings.Current.HostApp.OpenParkToFriends();
        ShowWindow();
    }
}
