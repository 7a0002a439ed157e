/*
 * Opens the purchase window for goods 300006, with and without a choice of recipient; confirming
 * runs an empty action.
 */
namespace Gallery;

public sealed class GoodsBuyConfirmControllerSample : Sample
{
    public void ShowOwnPurchase()
    {
        Crowd.AddPlayers();
        GoodsBuyConfirmController.Open(300006, needTarget: false, _ => { });
    }

    public void ShowPurchaseForOthers()
    {
        Crowd.AddPlayers();
        GoodsBuyConfirmController.Open(300006, needTarget: true, _ => { });
    }
}
