namespace Gallery;

public sealed class ChoosePropsControllerSample : Sample
{
    public void JustSo()
    {
        Crowd.Join();
        ChoosePropsController.Open(0);
    }

    public void OnSomebody()
    {
        Crowd.Join();
        ChoosePropsController.Open(4);
    }
}
