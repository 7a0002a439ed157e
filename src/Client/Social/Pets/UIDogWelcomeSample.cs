namespace Gallery;

public sealed class UIDogWelcomeSample : DogSample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.PetHomeWelcome);
}
