/*
 * Adds the crowd, then shows the message for one item, goods 300007, from player 4.
 */
namespace Gallery;

public sealed class GoodsReceivedControllerSample : Sample
{
    public void ShowWindow()
    {
        Crowd.AddPlayers();
        UIManager.Instance.ShowSubPopWindow(
            UIDef.UIGoodsReceived, args: new GoodsReceivedController.ArgsObject { fromUID = 4, goodsID = 300007, count = 1 });
    }
}
