using DefProto;

namespace Client;

/// <summary>A gift that the player can buy for someone in a mini-game.</summary>
public abstract class SubGameGiftItem : Component
{
    public Text NameText;
    public Image GiftIcon;

    /// <summary>Objects that are shown only if the gift has a discount.</summary>
    public SceneObject[] DiscountGos;
    public Text OriginPriceText;
    public Text ActualPriceText;
    public Text DiscountText;
    public Toggle? SelectToggle;

    [NotASetting]
    public GiftGoods? GiftInfo { get; private set; }

    public bool IsSelected => SelectToggle is { IsOn: true };

    /// <param name="targetUid">Uid of the player who would get the gift.</param>
    public virtual void SetData(GiftGoods? gift, long targetUid = 0)
    {
        GiftInfo = gift;
        Object.IsActive = gift is not null;
        if (gift is null) return;
        if (TableManager.Instance.GetGiftByID(gift.Id) is { } row)
        {
            NameText.Value = row.Name ?? "";
            Util.LoadAndSetImageSprite(GiftIcon, row.Icon);
        }
        var isCheaper = gift.Discount != 100;
        foreach (var mark in DiscountGos) mark.IsActive = isCheaper;
        ActualPriceText.Value = $"{gift.Price}金币";
        if (!isCheaper) return;
        OriginPriceText.Value = $"{gift.OriginalPrice}金币";
        DiscountText.Value = Util.GetDiscountStr(gift.Discount);
    }
}
