/*
 * Opens the dog information window after the shared sample setup in Begin.
 */
namespace Gallery;

public sealed class UIDogInfoSample : DogSample
{
    public void ShowWindow()
    {
        Begin();
        UIManager.Instance.OpenPopWindow(UIDef.UICPDogInfo);
    }
}
