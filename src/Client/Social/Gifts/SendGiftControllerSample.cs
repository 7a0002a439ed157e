/*
 * Opens the gift window for player 4, after registering a proto gift for every table row, since
 * the window leaves out gifts without one.
 */
namespace Gallery;

public sealed class SendGiftControllerSample : Sample
{
    public void ShowWindow()
    {
        Crowd.AddPlayers();
        new SceneObject("Gifts").Add<GiftManager>();
        GiftManager.UpdateAllGifts(
            TableManager.Instance.GetGiftList()!.Select(row => new DefProto.Gift { Id = row.ID, Price = (ulong)row.Price }));
        UIManager.Instance.OpenPopWindow(UIDef.UISendFKGift, args: GameManager.Instance.GetPlayer(4)!.playerData);
    }
}
