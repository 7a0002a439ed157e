namespace Gallery;

public sealed class UIDogTrainSample : DogSample
{
    public void Usual()
    {
        Begin();
        UIManager.Instance.OpenPopWindow(UIDef.UIDogTrain);
    }
}
