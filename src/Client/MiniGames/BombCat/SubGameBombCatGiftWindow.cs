/*
 * Holds the shared logic for choosing a receiver and a gift and buying it. A subclass calls Show
 * from its OnOpened, which copies the hidden templates into one row per online player and one per
 * offer, and preselects some. OnSendGiftClick checks the selection and starts the purchase, while
 * OnFrame drops players who go offline. Subclasses supply PurchaseSource and may override
 * OnGiftSent to react to a successful purchase.
 */
using DefProto;
using PlayerInfo = DefProto.BombCat.Types.Player;

namespace Client;

/// <summary>A window in which players buy gifts for each other in Bomb Cat.</summary>
public abstract class SubGameBombCatGiftWindow : UIPopWindow
{
    /// <summary>The template for the gifts on offer. It's copied for each gift.</summary>
    public SubGameBombCatEndGiftItem giftTemplate;
    public SubGamePlayerItem playerTemplate;

    private readonly List<SubGameBombCatEndGiftItem> gifts = [];
    private readonly List<SubGamePlayerItem> players = [];

    private protected static SubGameBombCat? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>();

    /// <summary>
    /// Gives 0 when nobody is selected, so callers must treat 0 as "no receiver".
    /// </summary>
    private protected long ChosenReceiver => players.Find(player => player.IsSelect())?.Uid ?? 0;

    private protected int ChosenGiftId => gifts.Find(gift => gift.IsSelected)?.GiftInfo?.Id ?? 0;

    /// <summary>The name of this window in reports about purchases.</summary>
    private protected abstract string PurchaseSource { get; }

    public void OnClickClose() => Close();

    public void OnSendGiftClick()
    {
        if (players.Find(player => player.IsSelect()) is not { } receiver)
        {
            Util.ShowFlyText("请先选择想要赠送礼物的玩家");
            return;
        }
        if (gifts.Find(gift => gift.IsSelected) is not { GiftInfo: { } offer } chosen)
        {
            Util.ShowFlyText("请选择礼物");
            return;
        }
        if (chosen.LastTime > 0)
        {
            Util.ShowFlyText($"{chosen.LastTime}秒后可赠送");
            return;
        }
        // The callbacks may run after the window has closed, so OnGiftSent is called regardless,
        // but Close only while the window is alive.
        SubGameGifts.TryBuyGift(offer, receiver.Uid, PurchaseSource, () =>
        {
            OnGiftSent();
            if (IsAlive) Close();
        }, code => Util.ShowFlyText(code == "OBE-103" ? "该玩家已下线,礼物购买失败" : "礼物购买失败"));
    }

    /// <summary>
    /// Call this once per window, because rows are added to the lists and never cleared. If
    /// chosenReceiver has no row, a sole online player is selected instead; with two or more,
    /// nobody is. An unknown chosenGiftId falls back to the first gift.
    /// </summary>
    private protected void Show(
        IEnumerable<PlayerInfo> receivers, IEnumerable<GiftGoods> offers, long chosenReceiver = 0, int chosenGiftId = 0)
    {
        playerTemplate.Object.IsActive = giftTemplate.Object.IsActive = false;
        // Players who have left can't receive gifts.
        foreach (var player in receivers.Where(player => SubGameManager.Instance.IsPlayerOnline(player.Uid)))
        {
            var copy = playerTemplate.Object.CopyTo(playerTemplate.Object.Parent);
            copy.IsActive = true;
            players.Add(copy.Get<SubGamePlayerItem>()!);
            players[^1].SetData(player.PhotoUrl, player.Nickname, player.Uid, null);
        }
        (players.Find(player => player.Uid == chosenReceiver) ?? (players.Count == 1 ? players[0] : null))?.SetToggleState(true);
        // Gifts come after the receiver is selected, because SetData looks up each gift's cooldown
        // for ChosenReceiver.
        foreach (var offer in offers)
        {
            var copy = giftTemplate.Object.CopyTo(giftTemplate.Object.Parent);
            gifts.Add(copy.Get<SubGameBombCatEndGiftItem>()!);
            gifts[^1].SetData(offer, ChosenReceiver);
        }
        (gifts.Find(offer => offer.GiftInfo!.Id == chosenGiftId) ?? gifts.FirstOrDefault())?.SelectToggle?.IsOn = true;
        GameService.Instance.RefreshAllMoney(0, 0, 0, PurchaseSource + "_Open", 0);
    }

    private protected virtual void OnGiftSent() { }

    /// <summary>Removes players from the list when they leave the game.</summary>
    protected override void OnFrame()
    {
        foreach (var player in players.Where(player => player.Object.IsActive && !SubGameManager.Instance.IsPlayerOnline(player.Uid)))
        {
            // The row is hidden but stays in the list, so it must also be deselected, or
            // ChosenReceiver would still return the player who left.
            player.SetToggleState(false);
            player.Object.IsActive = false;
        }
    }
}
