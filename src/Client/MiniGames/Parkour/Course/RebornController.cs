using Tables;

namespace Client;

/// <summary>
/// Where players go on after a fall. At the goddess's statues only who has her blessing may, and that is a present of
/// their mate.
/// </summary>
public sealed class RebornController : Component
{
    public SceneObject rebornPos;
    public ChunkObject chunkObject;

    /// <summary>Its number within the chunk.</summary>
    public int Id;

    /// <summary>A statue, not a free checkpoint.</summary>
    public bool needPay = true;

    public int rebornGiftId = 100008;

    /// <summary>Its number in the course, the same on both tracks.</summary>
    public int ExId => unchecked(chunkObject.chunk.ChunkId * 10000 + Id);

    private TableGift? Gift => TableManager.Instance.GetGiftByID(rebornGiftId);

    /// <summary>Offers the blessing for the player's mate.</summary>
    public void OnClickRebornGift()
    {
        if (MatchGroupController.Instance.FindMate() is not { } mate)
        {
            Util.ShowFlyText("您的队友已下线", 2);
            return;
        }
        // What isn't in the shop can't be offered.
        if (Gift is not { } gift || TableManager.Instance.GetItemByID(gift.ItemID) is not { } item) return;
        Action<UIPopWindow> endWithoutMate = offer => AutoClose.When(offer, () => MatchGroupController.Instance.FindMate() is null);
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBlessing, endWithoutMate, new UIParkourBlessing.Arg
        {
            pName = mate.playerData.nick_name,
            gifName = gift.Name ?? "",
            time = item.ValidTime,
            price = gift.Price,
            clickOk = () => Give(gift.ID, gift.Price, mate.playerData.uid, "ParkourRebornGift"),
        });
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "park_parkour_gift"));
    }

    /// <summary>Buys something for the player's mate.</summary>
    /// <returns>False when the player lacks the coins, or gifts can't be seen yet.</returns>
    internal static bool Give(int gift, int price, long mate, string source, Action? sent = null)
    {
        if (!GiftManager.CheckReady() || RechargeManager.Instance.CheckCoinAndrRecharge(price, source)) return false;
        GameService.Instance.GoodsBuyAndUse(gift, 1, mate, DefProto.Type.Egift, _ =>
        {
            Util.ShowFlyText("赠送成功", 2);
            sent?.Invoke();
            TrackPointManager.TrackPoint(
                TrackPointManager.EVENT_SEND_FENNIK_GIFT, ("target_uid", mate), ("gift_id", gift), ("cost", price),
                ("scene", SceneMan.Instance.GetCurrentSceneType()));
        }, (_, _) => Util.ShowFlyText("购买失败，请重试"));
        return true;
    }
}
