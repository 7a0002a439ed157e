namespace Gallery;

public sealed class TransferSceneControllerSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene);
}
