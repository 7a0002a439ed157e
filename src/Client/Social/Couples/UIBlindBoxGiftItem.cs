using Box = DefProto.SCBlindboxDetail.Types.Box;

namespace Client;

/// <summary>One of the gifts that the player can choose for their lucky bag.</summary>
public sealed class UIBlindBoxGiftItem : Component
{
    public Toggle m_Toggle;
    public Image m_IconImage;
    public Text m_ItemNameTxt;
    public Text m_DiscountPriceTxt;
    public Text m_BidPriceTxt;
    public Text m_DiscountRateTxt;

    /// <summary>The price in coins, or 0 if the gift is free.</summary>
    public int Price { get; private set; }

    public void SetData(Box box, bool isFree)
    {
        if (TableManager.Instance.GetGiftByID(box.GiftId) is { } gift)
        {
            Util.LoadAndSetImageSprite(m_IconImage, gift.Icon);
            m_ItemNameTxt.Value = gift.Name ?? "";
        }
        m_DiscountRateTxt.Object.Parent!.IsActive = !isFree;
        Price = isFree ? 0 : box.DiscountPrice;
        m_DiscountPriceTxt.Value = $"{Price}金币";
        m_BidPriceTxt.Value = $"{box.Price}金币";
        m_DiscountRateTxt.Value = Util.GetDiscountStr(box.Discount);
    }

    public bool IsSelected() => m_Toggle.IsOn;
}
