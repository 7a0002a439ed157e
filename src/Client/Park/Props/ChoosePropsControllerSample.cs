namespace Gallery;

public sealed class ChoosePropsControllerSample : Sample
{
    public void WithoutTarget()
    {
        Crowd.AddPlayers();
        ChoosePropsController.Open(0);
    }

    public void WithTarget()
    {
        Crowd.AddPlayers();
        ChoosePropsController.Open(4);
    }
}
