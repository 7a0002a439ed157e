/*
 * Fills one gift slot with the name and icon from the gift table and the price and stock from the
 * offer. The window calls Setup for its slots, then reads IsSelected and GiftInfo to learn what
 * the player wants to buy.
 */
using DefProto;

namespace Client;

/// <summary>A gift that a player can buy for another player after a billiards match.</summary>
public sealed class UIBilliardEndGiftItem : Component
{
    public Text NameText;
    public Image GiftIcon;
    public SceneObject[] DiscountGos = [];
    public Text OriginPriceText;
    public Text ActualPriceText;
    public Text DiscountText;
    public Text RemainText;
    public Toggle? SelectToggle;
    public SceneObject SentGo;

    [NotASetting]
    public BilliardsGift? GiftInfo { get; private set; }

    public bool IsSelected => SelectToggle is { IsOn: true };

    public void Setup(BilliardsGift? gift)
    {
        // Stored before the null check, so that an empty slot doesn't keep an earlier gift.
        GiftInfo = gift;
        if (gift is null) return;
        if (TableManager.Instance.GetGiftByID(gift.GiftId) is { } row)
        {
            NameText.Value = row.Name ?? "";
            GiftIcon.Sprite = ResourceManager.Instance.LoadSprite(row.Icon ?? "");
        }
        BilliardOffers.ShowPrice(gift, DiscountGos, OriginPriceText, ActualPriceText, DiscountText);
        // A value of -1 means that there is no daily limit, and hides the text. A value of 3 reads
        // "(今日剩余3个)".
        RemainText.Object.IsActive = gift.AvailableTimes != -1;
        RemainText.Value = $"(今日剩余{gift.AvailableTimes}个)";
        SentGo.IsActive = gift.IsSent;
        // A gift that was already sent can't be switched on or off any more.
        SelectToggle?.IsInteractable = !gift.IsSent;
    }
}
