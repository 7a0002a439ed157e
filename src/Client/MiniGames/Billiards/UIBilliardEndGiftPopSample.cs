/*
 * Opens the gift windows and the settlement window with made-up offers. Show loads the tables
 * first, because the windows look up gift names and icons there.
 */
using DefProto;

namespace Gallery;

public sealed class UIBilliardEndGiftPopSample : Sample
{
    public void ShowTwoGifts() =>
        Show(UIDef.BilliardEndGiftPop, new SCBilliardsEndGift { SpecialGiftType = 5, List = { Plain(), CreateSpecialGift() } });

    public void ShowOneGift() => Show(UIDef.BilliardEndGiftPop_single, new SCBilliardsEndGift { List = { Plain() } });

    public void Box() =>
        Show(UIDef.BilliardGiftBoxPop,
            new UIBilliardGiftBoxPop.Arg(2, new SCBilliardsGiftInfoPush { GiftType = 3, Gift = CreateSpecialGift() }));

    /// <summary>
    /// A winner of 0 makes the window say that the opponent has left the game.
    /// </summary>
    public void ShowSettlement() => Show(UIDef.BilliardSettlement, 0);

    /// <summary>
    /// Both prices are equal, and -1 hides the text for the remaining number.
    /// </summary>
    private static BilliardsGift Plain() =>
        new() { GiftId = 100002, OriginPrice = 5, DiscountPrice = 5, Discount = 100, AvailableTimes = -1 };

    /// <summary>
    /// A discount of 80 leaves 80 percent of the price: 520 * 0.8 = 416.
    /// </summary>
    private static BilliardsGift CreateSpecialGift() =>
        new() { GiftId = 100030, OriginPrice = 520, DiscountPrice = 416, Discount = 80, AvailableTimes = 3 };

    private static void Show(string windowPath, object arg)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(windowPath, args: arg);
    }
}
