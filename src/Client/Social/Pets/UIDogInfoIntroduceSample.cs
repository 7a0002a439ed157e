namespace Gallery;

public sealed class UIDogInfoIntroduceSample : DogSample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(UIDef.PetInfoIntroduce, args: UIDogInfoIntroduce.Type.ALL);

    public void Training() => UIManager.Instance.OpenPopWindow(UIDef.PetInfoIntroduce, args: UIDogInfoIntroduce.Type.TRAINING);
}
