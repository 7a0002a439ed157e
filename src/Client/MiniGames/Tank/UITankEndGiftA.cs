/*
 * Fills two items with the player's normal and expensive gifts when the base class calls
 * ShowGifts, and hands the selected one to SendGift.
 */
namespace Client;

/// <summary>Lets the player choose between two gifts for their teammate.</summary>
public sealed class UITankEndGiftA : UITankEndGift
{
    public UITankEndGiftItem GiftItemL;
    public UITankEndGiftItem GiftItemR;

    private protected override string Source => "TankEndGiftA";

    public void OnSendGiftClick()
    {
        // The left item wins if both are selected. With no selection, or a selected item without a
        // gift, the player is asked to choose.
        var chosen = GiftItemL.IsSelected ? GiftItemL : GiftItemR.IsSelected ? GiftItemR : null;
        if (chosen?.GiftInfo is { } gift) SendGift(gift);
        else Util.ShowFlyText("请选择礼物", ShortHint);
    }

    private protected override void ShowGifts()
    {
        GiftItemL.SetData(playerInfo.NormalGift);
        GiftItemR.SetData(playerInfo.ExpensiveGift);
        // The tip needs a gift marked as special and also its table row, which supplies the name.
        var special = playerInfo.ExpensiveGift is { IsSpecial: true } gift ? TableManager.Instance.GetGiftByID(gift.Id) : null;
        TipText.Object.IsActive = special is not null;
        if (special is not null) TipText.Value = $"限时出现{special.Name}特别礼物！";
    }

    private protected override void OnFailed(string code) => Util.ShowFlyText(SubGameGifts.GetFailureText(code), LongHint);
}
