namespace Gallery;

public sealed class GoodsBuyConfirmControllerSample : Sample
{
    public void ForOneself()
    {
        Crowd.AddPlayers();
        GoodsBuyConfirmController.Open(300006, needTarget: false, _ => { });
    }

    public void ForSomebody()
    {
        Crowd.AddPlayers();
        GoodsBuyConfirmController.Open(300006, needTarget: true, _ => { });
    }
}
