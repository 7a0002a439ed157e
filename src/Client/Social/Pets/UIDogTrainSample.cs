/*
 * Opens the list of commands after the Begin step from DogSample.
 */
namespace Gallery;

public sealed class UIDogTrainSample : DogSample
{
    public void ShowWindow()
    {
        Begin();
        UIManager.Instance.OpenPopWindow(UIDef.UIDogTrain);
    }
}
