/*
 * Shows the gift offer in the gallery with made-up data, once at a reduced and once at the full
 * price. The result window is opened first, as the offer is a sub-window.
 */
using DefProto;

namespace Gallery;

public sealed class UIBridgeRaceGiftPopSample : Sample
{
    public void ShowReducedPrice() => Show(85);

    public void ShowFullPrice() => Show(100);

    /// <summary>
    /// The discount is the percentage still to pay: 85 gives 66 * 85 / 100 = 56 in whole numbers,
    /// and 100 gives 66.
    /// </summary>
    private static void Show(int discount)
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(UIDef.SubGameBridgeRaceResultPop);
        UIManager.Instance.ShowSubPopWindow(UIDef.SubGameBridgeRaceGiftPop, args: new UIBridgeRaceGiftPop.Arg
        {
            // Use the player's own ID, because the window closes if the recipient isn't online.
            playerInfo = new BridgeRace.Types.Player { Id = DataManager.Instance.uid, Nickname = "大熊", AvatarUrl = "avatar:300004" },
            giftInfo = new BridgeRace.Types.Gift
            {
                GiftId = 100060,
                OriginPrice = 66,
                DiscountPrice = 66 * discount / 100,
                Discount = discount
            },
        });
    }
}
