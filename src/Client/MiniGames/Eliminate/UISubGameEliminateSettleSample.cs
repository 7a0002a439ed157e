/*
 * Opens the match-three result windows in the gallery with the data of UISubGameEliminateSample,
 * set to the settlement state. Open prepares the game and then the window, and ShowGiftOffer puts
 * the gift window on top of the result.
 */
using DefProto;
using State = DefProto.MatchThree.Types.State;

namespace Gallery;

public sealed class UISubGameEliminateSettleSample : Sample
{
    public void Won() => Open(UIDef.SubGameElimianteWin, 4);

    public void Lost() => Open(UIDef.SubGameElimianteLost, 2);

    public void ShowToSpectator() => Open(UIDef.SubGameEliminateSpectator, 4);

    public void ShowGiftOffer()
    {
        Open(UIDef.SubGameElimianteWin, 2);
        // The delay lets the result window open first, so that the gift window appears above it.
        TimerScheduler.Instance.DelayCall(200, () =>
            UIManager.Instance.ShowSubPopWindow(UIDef.SubGameEliminateGift, args: new UISubGameEliminateGift.Arg
            {
                // Use this client's own uid, because the recipient of the gift must be online.
                playerInfo = new MatchThree.Types.Player { Uid = DataManager.Instance.uid, NickName = "大熊", PhotoUrl = "avatar:300004" },
                giftInfo = new GiftGoods { Id = 100081, OriginalPrice = 99, Price = 84, Discount = 85, IsSpecial = true },
            }));
    }

    private static void Open(string windowName, int playerCount)
    {
        var info = UISubGameEliminateSample.MakeInfo(playerCount, State.SSettle);
        // Removes the gift that MakeInfo gives to the player with uid 0; the other players keep
        // theirs.
        info.Players[0].Gift = null;
        // The state must be in place before the window opens, because the window reads the ranking
        // once, in OnOpened.
        UISubGameEliminateSample.Show(info);
        UIManager.Instance.OpenPopWindow(windowName);
    }
}
