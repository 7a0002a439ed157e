/*
 * Opens the welcome window directly, without calling Begin first.
 */
namespace Gallery;

public sealed class UIDogWelcomeSample : DogSample
{
    public void ShowWindow() => UIManager.Instance.OpenPopWindow(UIDef.PetHomeWelcome);
}
