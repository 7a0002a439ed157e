using DefProto;

namespace Client;

/// <summary>
/// The gifts that players give each other during a mini-game: they play one after the other, as they were given. What is thrown at
/// somebody waits for nothing: friends throw more than could ever be seen so.
/// </summary>
public sealed class SubGameGifts
{
    /// <summary>The type of what is thrown.</summary>
    internal const int Thrown = 17;

    private const float HintTime = 2;

    /// <summary>The code for a receiver who has left.</summary>
    private const string Gone = "OBE-103";

    private readonly GiftView? giftView;
    private readonly Action<GiftManager.GiftInfo, bool> showing;
    private readonly Func<long, string> nameOf;
    private readonly List<GiftManager.GiftInfo> waiting = [];
    private readonly List<GiftManager.GiftInfo> playing = [];

    /// <param name="stage">The template of the game's gift stage; none when gifts play in the scene itself.</param>
    /// <param name="showing">Runs when a gift begins, with true, and when it ends, with false.</param>
    /// <param name="nameOf">Knows what players are called.</param>
    public SubGameGifts(string? stage, Action<GiftManager.GiftInfo, bool> showing, Func<long, string> nameOf)
    {
        this.showing = showing;
        this.nameOf = nameOf;
        if (stage is not null) giftView = GiftView.Create(stage);
        if (giftView is { } view) view.Object.IsActive = false;
        EventDispatcher.Instance.AddListener<Event>(EventType.OnFennikGiftEvent, OnGift);
    }

    /// <summary>Buys a gift for somebody in the game, and says that it went well. Who can't pay is offered coins.</summary>
    /// <param name="source">What reports call the place where it is bought.</param>
    /// <param name="failed">Gets the reason's code, and says what is wrong.</param>
    /// <returns>False when nothing is bought.</returns>
    public static bool Give(GiftGoods gift, long target, string source, Action? sent, Action<string> failed)
    {
        if (RechargeManager.Instance.CheckCoinAndrRecharge(gift.Price, source)) return false;
        GameService.Instance.GoodsBuyAndUse(gift.Id, 1, target, DefProto.Type.Egift, _ =>
        {
            Util.ShowFlyText("礼物赠送成功", HintTime);
            TrackPointManager.TrackPoint(
                TrackPointManager.EVENT_SEND_FENNIK_GIFT, ("target_uid", target), ("gift_id", gift.Id), ("cost", gift.Price),
                ("origin_cost", gift.OriginalPrice), ("scene", SubGameManager.CurrentGameScene));
            sent?.Invoke();
        }, (code, _) => failed(code));
        return true;
    }

    /// <summary>Nothing is offered any longer for somebody who has left.</summary>
    public static void CloseWithout(long target, UIPopWindow offer)
    {
        if (!offer.m_IsClose && !SubGameManager.CheckNull() && !SubGameManager.Instance.IsPlayerOnline(target)) offer.Close();
    }

    /// <summary>What is said when a gift could not be bought.</summary>
    public static string FailureOf(string code, string usual = "礼物购买失败") => code == Gone ? "目标玩家已离开，赠送失败" : usual;

    /// <summary>A gift plays, or waits for its turn.</summary>
    public bool HasPlayingGift => Count > 0;

    /// <summary>Those that wait, and those that play.</summary>
    internal int Count => waiting.Count + playing.Count;

    public void Clear()
    {
        EventDispatcher.Forget(this);
        Util.DestroySceneObject(giftView);
    }

    /// <summary>Ends and begins gifts, each in a frame of its own.</summary>
    public void Update()
    {
        if (!HasPlayingGift) return;
        var now = World.Current.Time.RealNow;
        if (playing.Find(gift => (now - gift.startUp) * 1000 > gift.giftLocalConfig.RunTime) is { } over)
        {
            playing.Remove(over);
            Util.DestroySceneObject(over.giftObj);
            Show(over, false);
        }
        else if (waiting.Find(gift => IsThrown(gift) || playing.TrueForAll(IsThrown)) is { } next)
        {
            waiting.Remove(next);
            playing.Add(next);
            next.giftObj = ResourceManager.Instance.LoadSceneObject(next.giftLocalConfig.PreafabPath ?? "");
            next.startUp = now;
            Show(next, true);
            giftView?.AddGift(next.giftObj);
            Announce(next);
        }
    }

    private static bool IsThrown(GiftManager.GiftInfo gift) => gift.giftLocalConfig.Type == Thrown;

    private static void Announce(GiftManager.GiftInfo gift)
    {
        var own = DataManager.Instance.uid;
        var row = gift.giftLocalConfig;
        var (isFromSelf, isForSelf) = (gift.giftEvent.FromUid == own, gift.TargetUid == own);
        if (!row.BroadcastAll && !((isFromSelf || isForSelf) && row.NoticeTime > 0)) return;
        ToastTextQueue.ToastText(
            $"{(isFromSelf ? "你" : gift.FromName)} 送给 {(isForSelf ? "你" : gift.TargetName)} 一个 {row.Name}", row.NoticeTime,
            ToastTextQueue.TYPE.GIFT);
    }

    private void OnGift(Event happening)
    {
        if (happening.TypeId != Event.Types.EventType.FennikGift || GiftManager.GetGiftLocalCfg(happening.Item?.TypeId ?? 0) is not { } row)
            return;
        waiting.Add(new GiftManager.GiftInfo(new Gift(), happening, row, nameOf(happening.FromUid), nameOf(happening.TargetUid)));
    }

    private void Show(GiftManager.GiftInfo gift, bool show)
    {
        showing(gift, show);
        if (giftView is not { } view) return;
        view.Object.IsActive = show;
        if (!show) view.ClearGift();
    }
}
