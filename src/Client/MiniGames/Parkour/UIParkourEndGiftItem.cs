/*
 * Shows a gift's name, icon and price, and guards the special gift with its toggle. SetData stores
 * the values that UIParkourEndGift later reads to buy the gift. While the item is enabled, it
 * listens to its toggle and hands the selection back to the window if the gift can't be given.
 */
namespace Client;

/// <summary>One of the gifts that a player can choose after a parkour race.</summary>
public sealed class UIParkourEndGiftItem : Component
{
    public Text m_NameTxt;
    public Text m_PriceTxt;
    public UIParkourEndGift m_UIParkourEndGift;
    public Image m_GiftIcon;
    public Toggle m_Toggle;

    private bool m_IsLimitGift;
    private bool m_IsCanGetLimitGift;

    public int GiftId { get; private set; }

    public int Price { get; private set; }

    public void SetData(int giftId, int price, bool isLimitGift, bool canGetLimitGift)
    {
        (GiftId, Price, m_IsLimitGift, m_IsCanGetLimitGift) = (giftId, price, isLimitGift, canGetLimitGift);
        if (TableManager.Instance.GetGiftByID(giftId) is { } gift)
        {
            m_NameTxt.Value = gift.Name ?? "";
            Util.LoadAndSetImageSprite(m_GiftIcon, gift.Icon);
        }
        // A locked special gift shows its condition, a win within 10 minutes, in place of the
        // price.
        m_PriceTxt.Value = isLimitGift && !canGetLimitGift
            ? "<color=#F51111FF>10分钟内赢得比赛可赠送</color>"
            : price.ToString() + "金币";
    }

    public void SetToggleValue(bool isOn) => m_Toggle.IsOn = isOn;

    public bool ToggleIsOn() => m_Toggle.IsOn;

    protected override void OnEnable() => m_Toggle.Changed.Add(OnToggleValueChanged);

    protected override void OnDisable() => m_Toggle.Changed.Remove(OnToggleValueChanged);

    private void OnToggleValueChanged(bool isOn)
    {
        // Switching off needs no check, and neither does an ordinary gift or a special one that
        // the team has earned.
        if (!isOn || !m_IsLimitGift || m_IsCanGetLimitGift) return;
        Util.ShowFlyText("未满足赠送条件");
        m_UIParkourEndGift.OnToggleValueChanged();
    }
}
