namespace Gallery;

public sealed class ChangeSceneLoadingControllerSample : Sample
{
    public void Usual() => UIManager.Instance.ShowChangeSceneLoading(null);
}
