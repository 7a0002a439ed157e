using System.Globalization;
using DefProto;

namespace Client;

/// <summary>Offers a gift for the one who has helped to win.</summary>
public sealed class UISeekLevelGift : UIPopWindow
{
    private const float HintTime = 0.5f;
    private const int FullPrice = 100;

    public Button button;
    public Text TipText;
    public Text PlayerName;
    public Image PlayerIcon;
    public Text GiftName;
    public Image GiftIcon;
    public SceneObject discount;
    public Text OriginPriceText;
    public Text ActualPriceText;
    public Text DiscountText;

    private Arg arg = null!;
    private bool alreadySend;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        this.arg = (Arg)arg!;
        var (player, gift) = (this.arg.targetPlayer, this.arg.gift);
        TipText.Object.IsActive = gift.IsSpecial;
        PlayerName.Value = player.User.Nickname;
        if (FormTeamDataManager.Instance.GetHeadPic(player.User.PhotoUrl) is { } head) PlayerIcon.Sprite = head;
        if (TableManager.Instance.GetGiftByID(gift.Id) is { } row)
        {
            GiftName.Value = row.Name ?? "";
            Util.LoadAndSetImageSprite(GiftIcon, row.Icon);
        }
        discount.IsActive = gift.Discount != FullPrice;
        ActualPriceText.Value = $"{Text(gift.Price)}金币";
        OriginPriceText.Value = $"{Text(gift.OriginalPrice)}金币";
        DiscountText.Value = $"{Text(gift.Discount / 10)}折";
        GameService.Instance.RefreshAllMoney(0, 0, 0, "SeekLevelGift_Open", 0);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, new Dictionary<string, string>
        {
            ["ui_name"] = "find_something_end_gift",
            ["param1"] = gift.IsSpecial ? "" : Text(gift.Id),
            ["param2"] = gift.IsSpecial ? Text(gift.Id) : "",
            ["param3"] = Text(FormTeamDataManager.Instance.GameUid),
        });
    }

    public void OnSendClick()
    {
        var gift = arg.gift;
        if (alreadySend || RechargeManager.Instance.CheckCoinAndrRecharge(gift.Price, "UISeekLevelGift")) return;
        button.IsInteractable = false;
        GameService.Instance.GoodsBuyAndUse(gift.Id, 1, arg.targetPlayer.User.Uid, DefProto.Type.Egift,
            _ =>
            {
                alreadySend = true;
                arg.onSendGift();
                if (IsAlive) Close();
            },
            (_, _) =>
            {
                Util.ShowFlyText("礼物购买失败，请重试", HintTime);
                if (IsAlive) button.IsInteractable = true;
            });
        TrackPointManager.TrackPoint("ob_send_fennik_gift", new Dictionary<string, string>
        {
            ["target_uid"] = Text(arg.targetPlayer.User.Uid),
            ["gift_id"] = Text(gift.Id),
            ["cost"] = Text(gift.Price),
            ["origin_cost"] = Text(gift.OriginalPrice),
            ["scene"] = SubGameManager.CurrentGameScene.ToString(),
        });
    }

    public override void OnClosed()
    {
        base.OnClosed();
        arg.onClose(alreadySend);
        if (!alreadySend) GameService.Instance.OnCSFindSomethingGiftEnd();
    }

    private static string Text(long number) => number.ToString(CultureInfo.InvariantCulture);

    /// <param name="onClose">Runs with whether the gift was sent.</param>
    public sealed record Arg(HouseGamePlayer targetPlayer, GiftGoods gift, Action onSendGift, Action<bool> onClose);
}
