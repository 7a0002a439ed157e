namespace Gallery;

public sealed class GoodsBuyConfirmControllerSample : Sample
{
    public void ForOneself()
    {
        Crowd.Join();
        GoodsBuyConfirmController.Open(300006, needTarget: false, _ => { });
    }

    public void ForSomebody()
    {
        Crowd.Join();
        GoodsBuyConfirmController.Open(300006, needTarget: true, _ => { });
    }
}
