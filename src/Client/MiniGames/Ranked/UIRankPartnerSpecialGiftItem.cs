using DefProto;

namespace Client;

/// <summary>A gift that the player can buy for their teammate, with its price.</summary>
public sealed class UIRankPartnerSpecialGiftItem : Component
{
    public Text NameText;
    public Image GiftIcon;

    /// <summary>Visible only if the gift has a discount.</summary>
    public SceneObject[] DiscountGos = [];
    public Text OriginPriceText;
    public Text ActualPriceText;
    public Text DiscountText;
    public Toggle SelectToggle;

    [NotASetting]
    public DynamicGiftGoods? GiftArg { get; private set; }

    public bool IsSelected => SelectToggle.IsOn;

    public void Setup(DynamicGiftGoods? gift)
    {
        GiftArg = gift;
        if (gift is null) return;
        NameText.Value = gift.Name;
        FormTeamDataManager.Instance.ShowWebImage(GiftIcon, gift.IconUrl);
        var isCheaper = gift.Discount != 100;
        foreach (var mark in DiscountGos) mark.IsActive = isCheaper;
        ActualPriceText.Value = $"{gift.Price}金币";
        if (!isCheaper) return;
        OriginPriceText.Value = $"{gift.OriginalPrice}金币";
        DiscountText.Value = Util.GetDiscountStr(gift.Discount);
    }
}
