/*
 * Opens the loading screen without a callback, so no scene change follows.
 */
namespace Gallery;

public sealed class ChangeSceneLoadingControllerSample : Sample
{
    public void ShowLoadingScreen() => UIManager.Instance.ShowChangeSceneLoading(null);
}
