/*
 * Shows the player's normal gift as the only offer and passes it to SendGift, so no selection is
 * needed.
 */
namespace Client;

/// <summary>Offers the player a single gift for their teammate.</summary>
public sealed class UITankEndGiftB : UITankEndGift
{
    public UITankEndGiftItem gift;

    private protected override string Source => "TankEndGiftB";

    public void OnSendClick()
    {
        if (gift.GiftInfo is { } offer) SendGift(offer);
    }

    private protected override void ShowGifts()
    {
        gift.SetData(playerInfo.NormalGift);
        // The pattern also fails for null, so the tip is hidden when there is no gift.
        TipText.Object.IsActive = playerInfo.NormalGift is { IsSpecial: true };
    }

    private protected override void OnFailed(string code) => Util.ShowFlyText("礼物购买失败，请重试", ShortHint);
}
