using DefProto;

namespace Client;

/// <summary>
/// Shows the gifts that players give each other during a mini-game, one after the other. Thrown gifts don't wait for their turn.
/// </summary>
public sealed class SubGameGifts
{
    /// <summary>Type number of the gifts that players throw at each other.</summary>
    internal const int ThrownGiftType = 17;

    private const float HintTime = 2;

    /// <summary>
    /// Maximum number of gifts from one player that are shown to others within <see cref="GiftInterval"/>. Otherwise, a single player could
    /// cover the game for everyone.
    /// </summary>
    private const int MaxGiftsPerGiver = 3;

    /// <summary>Seconds for which <see cref="MaxGiftsPerGiver"/> applies.</summary>
    private const double GiftInterval = 60;

    /// <summary>The server's error code for a gift to a player who has left the game.</summary>
    private const string Gone = "OBE-103";

    private readonly GiftView? giftView;
    private readonly Action<GiftManager.GiftInfo, bool> onShowChanged;
    private readonly Func<long, string> getPlayerName;
    private readonly List<GiftManager.GiftInfo> waiting = [];
    private readonly List<GiftManager.GiftInfo> playing = [];

    /// <summary>The givers of the latest gifts, and when each gift arrived.</summary>
    private readonly List<(long Giver, double Time)> recentGifts = [];

    /// <param name="stage">The template of the stage on which gifts are shown, or null if they appear in the game's own scene.</param>
    /// <param name="onShowChanged">Called with true when a gift appears, and with false when it ends.</param>
    /// <param name="getPlayerName">Returns a player's name for their uid.</param>
    public SubGameGifts(string? stage, Action<GiftManager.GiftInfo, bool> onShowChanged, Func<long, string> getPlayerName)
    {
        this.onShowChanged = onShowChanged;
        this.getPlayerName = getPlayerName;
        if (stage is not null) giftView = GiftView.Create(stage);
        if (giftView is { } view) view.Object.IsActive = false;
        EventDispatcher.Instance.AddListener<Event>(EventType.OnFennikGiftEvent, QueueGift);
    }

    /// <summary>
    /// Buys a gift for another player in the game. If the buyer has too few coins, offers to sell them some, and returns false.
    /// </summary>
    /// <param name="source">Name that is reported if the player has to buy coins for the gift.</param>
    /// <param name="onFailed">Called with the server's error code if the purchase fails.</param>
    public static bool TryBuyGift(GiftGoods gift, long receiverUid, string source, Action? onSent, Action<string> onFailed)
    {
        if (RechargeManager.Instance.CheckCoinAndrRecharge(gift.Price, source)) return false;
        GameService.Instance.GoodsBuyAndUse(gift.Id, 1, receiverUid, DefProto.Type.Egift, _ =>
        {
            Util.ShowFlyText("礼物赠送成功", HintTime);
            TrackPointManager.TrackPoint(
                TrackPointManager.EVENT_SEND_FENNIK_GIFT, ("target_uid", receiverUid), ("gift_id", gift.Id), ("cost", gift.Price),
                ("origin_cost", gift.OriginalPrice), ("scene", SubGameManager.CurrentGameScene));
            onSent?.Invoke();
        }, (code, _) => onFailed(code));
        return true;
    }

    /// <summary>Closes a window that offers a gift if the player who would get it has left the game.</summary>
    public static void CloseIfReceiverLeft(long receiverUid, UIPopWindow giftWindow)
    {
        if (!giftWindow.m_IsClose && !SubGameManager.CheckNull() && !SubGameManager.Instance.IsPlayerOnline(receiverUid))
            giftWindow.Close();
    }

    /// <summary>Returns the error message for a gift that could not be bought.</summary>
    /// <param name="defaultText">The message for errors without a text of their own.</param>
    public static string GetFailureText(string code, string defaultText = "礼物购买失败") => code == Gone ? "目标玩家已离开，赠送失败" : defaultText;

    /// <summary>Whether a gift is being shown, or is waiting to be shown.</summary>
    public bool HasPlayingGift => Count > 0;

    internal int Count => waiting.Count + playing.Count;

    public void Clear()
    {
        EventDispatcher.RemoveListenersOf(this);
        Util.DestroySceneObject(giftView);
    }

    /// <summary>Removes a gift whose time is up. If there is none, shows the next gift.</summary>
    public void UpdateShownGifts()
    {
        if (!HasPlayingGift) return;
        var now = World.Current.Time.RealNow;
        if (playing.Find(gift => (now - gift.startUp) * 1000 > gift.giftLocalConfig.RunTime) is { } finished)
        {
            playing.Remove(finished);
            Util.DestroySceneObject(finished.giftObj);
            Show(finished, false);
        }
        else if (waiting.Find(gift => IsThrownGift(gift) || playing.TrueForAll(IsThrownGift)) is { } next)
        {
            waiting.Remove(next);
            playing.Add(next);
            next.giftObj = ResourceManager.Instance.LoadSceneObject(next.giftLocalConfig.PreafabPath ?? "");
            next.startUp = now;
            Show(next, true);
            giftView?.AddGift(next.giftObj);
            ShowGiftMessage(next);
        }
    }

    private static bool IsThrownGift(GiftManager.GiftInfo gift) => gift.giftLocalConfig.Type == ThrownGiftType;

    private static void ShowGiftMessage(GiftManager.GiftInfo gift)
    {
        var own = DataManager.Instance.uid;
        var row = gift.giftLocalConfig;
        var (isFromSelf, isForSelf) = (gift.giftEvent.FromUid == own, gift.TargetUid == own);
        if (!row.BroadcastAll && !((isFromSelf || isForSelf) && row.NoticeTime > 0)) return;
        ToastTextQueue.ToastText(
            $"{(isFromSelf ? "你" : gift.FromName)} 送给 {(isForSelf ? "你" : gift.TargetName)} 一个 {row.Name}", row.NoticeTime,
            ToastTextQueue.TYPE.GIFT);
    }

    private void QueueGift(Event giftEvent)
    {
        if (giftEvent.TypeId != Event.Types.EventType.FennikGift || GiftManager.GetGiftLocalCfg(giftEvent.Item?.TypeId ?? 0) is not { } row)
            return;
        var gift = new GiftManager.GiftInfo(
            new Gift(), giftEvent, row, getPlayerName(giftEvent.FromUid), getPlayerName(giftEvent.TargetUid));
        if (IsThrownGift(gift) || giftEvent.FromUid == DataManager.Instance.uid || TryCountGift(giftEvent.FromUid)) waiting.Add(gift);
        // The player should at least read of a gift that isn't shown.
        else if (giftEvent.TargetUid == DataManager.Instance.uid) ShowGiftMessage(gift);
    }

    private bool TryCountGift(long giver)
    {
        var now = World.Current.Time.RealNow;
        recentGifts.RemoveAll(gift => now - gift.Time > GiftInterval);
        if (recentGifts.Count(gift => gift.Giver == giver) >= MaxGiftsPerGiver) return false;
        recentGifts.Add((giver, now));
        return true;
    }

    private void Show(GiftManager.GiftInfo gift, bool isShown)
    {
        onShowChanged(gift, isShown);
        if (giftView is not { } view) return;
        view.Object.IsActive = isShown;
        if (!isShown) view.ClearGift();
    }
}
