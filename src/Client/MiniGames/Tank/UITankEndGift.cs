/*
 * Runs the purchase of a gift for the partner, while subclasses decide which gifts to show and how
 * to report a failure. OnOpened finds the partner, calls ShowGifts and starts to listen for shown
 * gifts. A subclass passes the chosen gift to SendGift, and the window closes itself once that
 * gift is shown in the game.
 */
using DefProto;

namespace Client;

/// <summary>Offers the player a gift for their teammate after they have won a level.</summary>
public abstract class UITankEndGift : UISubPopWindow
{
    private protected const float LongHint = 2;
    private protected const float ShortHint = 0.5f;

    public Text TipText;
    public Button button;
    public Text PlayerName;
    public Image PlayerIcon;

    private protected DefProto.TankBattle.Types.Player playerInfo = null!;
    private protected long targetUid;
    private Action? closeCallBack;
    /// <summary>
    /// Stays 0 until a purchase callback stores the gift's ID, and 0 means that there is no gift to
    /// wait for.
    /// </summary>
    private int waittingGiftId;

    /// <summary>The name of this window in usage statistics.</summary>
    private protected abstract string Source { get; }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        // The window must be opened with an Arg. Another type fails in this cast, and null fails
        // on the next line.
        var opened = (Arg)arg!;
        (playerInfo, closeCallBack) = (opened.playerInfo, opened.closeCallBack);
        GameService.Instance.RefreshAllMoney(0, 0, 0, $"{Source}_Open", 0);
        if (!SubGameManager.CheckNull()
            && SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>()?.GetPartner(playerInfo.Uid) is { } partner)
        {
            // Without a partner, targetUid stays 0 in a new window, and the name and picture
            // aren't filled in.
            targetUid = partner.Uid;
            FormTeamDataManager.Instance.ShowHeadPic(PlayerIcon, partner.PhotoUrl);
            PlayerName.Value = partner.Nickname;
        }
        button.IsInteractable = true;
        ShowGifts();
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(EventType.TankBattleGiftShowGift, CloseWhenGiftIsShown);
        // An ID of 0 in the statistics stands for a gift that wasn't offered.
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "tank_end_gift"), ("param1", playerInfo.NormalGift?.Id ?? 0),
            ("param2", playerInfo.ExpensiveGift?.Id ?? 0), ("param3", FormTeamDataManager.Instance.GameUid));
    }

    public override void OnClosed()
    {
        base.OnClosed();
        closeCallBack?.Invoke();
    }

    private protected abstract void ShowGifts();

    private protected abstract void OnFailed(string code);

    private protected void SendGift(GiftGoods gift)
    {
        var isBought = SubGameGifts.TryBuyGift(gift, targetUid, Source, () => waittingGiftId = gift.Id, code =>
        {
            OnFailed(code);
            // Lets the player try again after a failure. The callback can arrive when the window
            // is already gone, hence the check.
            if (IsAlive) button.IsInteractable = true;
        });
        if (isBought) button.IsInteractable = false;
    }

    protected override void OnFrame() => SubGameGifts.CloseIfReceiverLeft(targetUid, this);

    private void CloseWhenGiftIsShown(GiftManager.GiftInfo gift, bool isShown)
    {
        var giftEvent = gift.giftEvent;
        // Other gifts can be shown during the offer, so the type, the sender and the receiver must
        // all match the player's own purchase.
        if (isShown
            && waittingGiftId != 0
            && giftEvent.Item?.TypeId == waittingGiftId
            && giftEvent.FromUid == DataManager.Instance.uid
            && gift.TargetUid == targetUid)
            Close();
    }

    /// <param name="playerInfo">The player's own data, including the gifts that they can buy.</param>
    public sealed record Arg(DefProto.TankBattle.Types.Player playerInfo, Action? closeCallBack);
}
