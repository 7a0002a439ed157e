/*
 * Sells the gifts offered in a popup and gives the chosen one to the player whose data was passed
 * in on opening. OnOpened builds a row per gift and selects the first; a row's Select calls back
 * into SelectItem, which keeps the single choice in selectItem. OnClickGive checks the choice and
 * hands over to the static BuyAndGive, which uses no window state, so another window can call it
 * too. Event listeners and a timed check in OnFrame close the window once the recipient is no
 * longer available.
 */
namespace Client;

/// <summary>The window in which the player buys a gift for another player or a resident.</summary>
public sealed class SendGiftController : UIPopWindow<PlayerData>
{
    private const int InWindow = 1;

    public Text totalGoldCoin;
    public Text totalGiftCoin;
    public Text targetPlayerName;
    public Image targetPlayerIcon;
    public RowList list;

    private readonly List<SendGiftItemController> giftItmes = [];
    private PlayerData targetPlayerData = new();
    private SendGiftItemController? selectItem;
    /// <summary>
    /// World time of the latest reach check, or of the opening until the first check has run.
    /// </summary>
    private double m_StartTime;

    protected override void OnOpened(PlayerData? arg)
    {
        targetPlayerData = arg ?? targetPlayerData;
        targetPlayerName.Value = targetPlayerData.nick_name;
        Util.ShowHeadPic(targetPlayerIcon, targetPlayerData.avatar);
        OnMoneyChanged();
        // Offer no gifts in scenes that can't show their effects.
        var gifts = (GiftManager.CheckNull() ? [] : TableManager.Instance.GetGiftList() ?? [])
            .Where(row => row.Type == InWindow && GiftManager.GetGiftProtoCfg(row.ID) is not null)
            .OrderBy(row => row.Order)
            .ToList();
        list.Show(gifts, (row, gift) =>
        {
            var item = row.Get<SendGiftItemController>()!;
            // The filter above dropped gifts without a proto config, so this lookup finds one.
            item.Init(GiftManager.GetGiftProtoCfg(gift.ID)!, gift, this);
            giftItmes.Add(item);
        });
        // Goes through the row, because Select also turns on its highlight. With no gifts,
        // selectItem stays null and OnClickGive asks for a choice.
        if (giftItmes.Count > 0) giftItmes[0].Select();
        m_StartTime = World.Time.Now;
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, OnMoneyChanged);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        EventDispatcher.Instance.AddListener<long>(EventType.DuelStart, OnPlayerStartDuel);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "gift_main"));
    }

    public void SelectItem(SendGiftItemController item)
    {
        if (item == selectItem) return;
        selectItem?.UnSelect();
        selectItem = item;
    }

    public void OnClickGive()
    {
        if (selectItem is not { } item)
        {
            Util.ShowFlyText("请选中礼物再赠送");
            return;
        }
        if (!GiftManager.CheckGiftEffectsReady()) return;
        var gift = item.giftProtoCfg;
        if (RechargeManager.Instance.CheckCoinAndrRecharge((int)gift.Price, "Gift")) return;
        // The window keeps only the recipient's data, while BuyAndGive needs the Player in the
        // scene, who may have left since the opening.
        if (GameManager.Instance.GetPlayer(targetPlayerData.uid) is not { } target)
        {
            Util.ShowFlyText($"{targetPlayerData.nick_name} 已不在线，请重新选择同伴");
            return;
        }
        BuyAndGive(gift.Id, (int)gift.Price, target, 1);
        Close();
    }

    public void OnClickRecharge() => RechargeManager.Instance.OpenRechargeWindow("SendGiftController");

    /// <summary>Buys a gift, and gives it to a player.</summary>
    /// <param name="toastSeconds">Seconds for which the confirmation is shown.</param>
    internal static void BuyAndGive(int giftId, int price, Player receiver, float toastSeconds)
    {
        // Uid and position are read now because the callback runs later, when the receiver may
        // have moved or left.
        var uid = receiver.playerData.uid;
        var position = receiver.Transform.Position;
        GameService.Instance.GoodsBuyAndUse(giftId, 1, uid, DefProto.Type.Egift, _ =>
        {
            GameManager.Instance.DelayQuestionsAfterGift();
            // Both texts report success; the second adds that the effect is queued. A null
            // GiftManager.Instance also gives the second, as null == true is false.
            Util.ShowFlyText(GiftManager.Instance?.CanPlayGift(giftId, uid, position) == true ? "礼物赠送成功" : "礼物赠送成功，特效排队中", toastSeconds);
            TrackPointManager.TrackPoint(
                TrackPointManager.EVENT_SEND_FENNIK_GIFT, ("target_uid", uid), ("gift_id", giftId), ("cost", price),
                ("scene", SceneMan.Instance.GetCurrentSceneType()));
        }, (_, _) => Util.ShowFlyText("礼物购买失败，请重试"));
    }

    /// <summary>Closes the window when the recipient is too far away, and not in the player's voice channel.</summary>
    protected override void OnFrame()
    {
        // Opened at 10.0, the window skips frames up to 11.0, checks on the first frame after
        // that, and counts again from there.
        if (World.Time.Now - m_StartTime <= 1) return;
        m_StartTime = World.Time.Now;
        // A player who isn't found doesn't match this pattern; OnPlayerExitScene handles those who
        // leave.
        if (GameManager.Instance.GetPlayer(targetPlayerData.uid) is { IsInReach: false }) Close();
    }

    private void OnMoneyChanged()
    {
        totalGoldCoin.Value = DataManager.Instance.goldCoin.ToString();
        totalGiftCoin.Value = DataManager.Instance.giftCoin.ToString();
    }

    private void OnPlayerExitScene(List<Player> players)
    {
        if (players.Find(player => player.playerData.uid == targetPlayerData.uid) is not { } target) return;
        target.ShowLeftMessage();
        Close();
    }

    private void OnPlayerStartDuel(long duellistUid)
    {
        if (duellistUid == targetPlayerData.uid) Close();
    }
}
