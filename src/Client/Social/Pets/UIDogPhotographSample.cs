namespace Gallery;

public sealed class UIDogPhotographSample : DogSample
{
    public void Usual()
    {
        Begin();
        UIManager.Instance.OpenPopWindow(UIDef.PetPhotograph);
    }
}
