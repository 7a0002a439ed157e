namespace Gallery;

public sealed class TransferSceneControllerSample : Sample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.UITransferScene);
}
