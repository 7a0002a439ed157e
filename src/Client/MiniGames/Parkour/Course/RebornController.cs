using Tables;

namespace Client;

/// <summary>A checkpoint on a parkour course, to which players return after a fall.</summary>
public sealed class RebornController : Component
{
    public SceneObject rebornPos;
    public ChunkObject chunkObject;

    /// <summary>The checkpoint's number within its section of the course.</summary>
    public int Id;

    /// <summary>
    /// Whether the checkpoint is a statue. Players can return to a statue only with a blessing, which is a gift from their teammate.
    /// </summary>
    public bool needPay = true;

    public int rebornGiftId = 100008;

    /// <summary>The checkpoint's number in the whole course. It is the same on both tracks.</summary>
    public int ExId => unchecked(chunkObject.chunk.ChunkId * 10000 + Id);

    private TableGift? Gift => TableManager.Instance.GetGiftByID(rebornGiftId);

    /// <summary>Offers the player a blessing to buy for their teammate, who can then return to statues after a fall.</summary>
    public void OnClickRebornGift()
    {
        if (MatchGroupController.Instance.FindTeammate() is not { } mate)
        {
            Util.ShowFlyText("您的队友已下线", 2);
            return;
        }
        if (Gift is not { } gift || TableManager.Instance.GetItemByID(gift.ItemID) is not { } item) return;
        Action<UIPopWindow> closeWithoutTeammate = offer =>
            AutoClose.When(offer, () => MatchGroupController.Instance.FindTeammate() is null);
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBlessing, closeWithoutTeammate, new UIParkourBlessing.Arg
        {
            pName = mate.playerData.nick_name,
            gifName = gift.Name ?? "",
            time = item.ValidTime,
            price = gift.Price,
            clickOk = () => TryBuyGiftForTeammate(gift.ID, gift.Price, mate.playerData.uid, "ParkourRebornGift"),
        });
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "park_parkour_gift"));
    }

    /// <summary>
    /// Buys a gift for the player's teammate. Returns false if the player has too few coins, or if the gift effects aren't loaded yet.
    /// </summary>
    internal static bool TryBuyGiftForTeammate(int giftId, int price, long teammateUid, string source, Action? onSent = null)
    {
        if (!GiftManager.CheckGiftEffectsReady() || RechargeManager.Instance.CheckCoinAndrRecharge(price, source)) return false;
        GameService.Instance.GoodsBuyAndUse(giftId, 1, teammateUid, DefProto.Type.Egift, _ =>
        {
            Util.ShowFlyText("赠送成功", 2);
            onSent?.Invoke();
            TrackPointManager.TrackPoint(
                TrackPointManager.EVENT_SEND_FENNIK_GIFT, ("target_uid", teammateUid), ("gift_id", giftId), ("cost", price),
                ("scene", SceneMan.Instance.GetCurrentSceneType()));
        }, (_, _) => Util.ShowFlyText("购买失败，请重试"));
        return true;
    }
}
