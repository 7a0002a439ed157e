namespace Gallery;

public sealed class UIPlayBallOpSample : DogSample
{
    public void Usual() => UIManager.Instance.OpenLevelWindow(UIDef.PetPlayBallOp);
}
