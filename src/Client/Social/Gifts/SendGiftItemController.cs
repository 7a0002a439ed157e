/*
 * Shows one gift in the gift window and reports its selection to that window. Init must run before
 * Select, which calls the window stored there.
 */
namespace Client;

/// <summary>A gift that the player can buy.</summary>
public sealed class SendGiftItemController : Component
{
    public Image giftIcon;
    public Text giftName;
    public Text giftPrice;
    public SceneObject imageSelect;

    private SendGiftController sendGiftController;

    [NotASetting]
    public DefProto.Gift giftProtoCfg { get; private set; }

    [NotASetting]
    public TableGift giftLocalCfg { get; private set; }

    public void Init(DefProto.Gift gift, TableGift giftRow, SendGiftController window)
    {
        (giftProtoCfg, giftLocalCfg, sendGiftController) = (gift, giftRow, window);
        giftName.Value = giftRow.Name ?? "";
        // The price comes from the proto gift, as in OnClickGive, and not from the table row.
        giftPrice.Value = $"{gift.Price}金币";
        Util.LoadAndSetImageSprite(giftIcon, giftRow.Icon ?? "");
        imageSelect.IsActive = false;
    }

    public void Select()
    {
        // The window first turns off the previous row's highlight; then this row turns on its own.
        sendGiftController.SelectItem(this);
        imageSelect.IsActive = true;
    }

    public void UnSelect() => imageSelect.IsActive = false;

    public void OnClick() => Select();
}
