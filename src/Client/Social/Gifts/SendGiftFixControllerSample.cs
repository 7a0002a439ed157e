/*
 * Opens the phoenix gift window with a recipient filled in, and the list of receivers on top of
 * it.
 */
namespace Gallery;

public sealed class SendGiftFixControllerSample : Sample
{
    public void ShowPhoenixGift()
    {
        Crowd.AddPlayers();
        GiftManager.UpdateAllGifts([new DefProto.Gift { Id = GiftManager.GiftLovePhoenixId, Price = 520 }]);
        UIManager.Instance.OpenPopWindow(
            UIDef.UISendFKGiftFixed,
            window => ((SendGiftFixController)window).OnChoose(new() { uid = 4, avatar = 300004, nick_name = "爱看日落的猫咪船长和他的小伙伴们" }));
    }

    public void ShowReceivers()
    {
        ShowPhoenixGift();
        // The callback ignores the pick, and 2 takes the place of the uid that the real window
        // passes for its current recipient.
        UIManager.Instance.ShowSubPopWindow(
            UIDef.UISendFKGiftFixedItem,
            args: new ChoosePlayerController.Arg(_ => { }, () => [.. GameManager.Instance.OtherPlayers.Values], 2));
    }
}
