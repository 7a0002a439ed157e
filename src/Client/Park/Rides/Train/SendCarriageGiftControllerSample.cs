/*
 * Opens the carriage gift window for player 4, after adding the players and a gift of price 99,
 * since the arguments and the window look those up.
 */
namespace Gallery;

public sealed class SendCarriageGiftControllerSample : Sample
{
    public void ShowWindow()
    {
        Crowd.AddPlayers();
        GiftManager.UpdateAllGifts([new DefProto.Gift { Id = GiftManager.GiftLoveCarId, Price = 99 }]);
        UIManager.Instance.OpenPopWindow(UIDef.UITrainGift, args: new SendCarriageGiftController.Arg
        {
            targetPlayerId = 4,
            targetPlayerName = GameManager.Instance.GetPlayer(4)!.playerData.nick_name,
            targetAvatar = 300004,
            giftId = GiftManager.GiftLoveCarId,
        });
    }
}
