namespace Gallery;

public sealed class UIDogInfoSample : DogSample
{
    public void Usual()
    {
        Begin();
        UIManager.Instance.OpenPopWindow(UIDef.UICPDogInfo);
    }
}
