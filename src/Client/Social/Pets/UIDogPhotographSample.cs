/*
 * Opens the photo window after the Begin step from DogSample.
 */
namespace Gallery;

public sealed class UIDogPhotographSample : DogSample
{
    public void ShowWindow()
    {
        Begin();
        UIManager.Instance.OpenPopWindow(UIDef.PetPhotograph);
    }
}
