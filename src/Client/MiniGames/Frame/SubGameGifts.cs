using DefProto;

namespace Client;

/// <summary>The gifts that players give each other during a mini-game: they play one after the other, as they were given.</summary>
public sealed class SubGameGifts
{
    private readonly GiftView? giftView;
    private readonly Action<GiftManager.GiftInfo, bool>? showing;
    private readonly Func<long, string> nameOf;
    private readonly Queue<GiftManager.GiftInfo> waiting = [];
    private GiftManager.GiftInfo? playing;

    /// <param name="stage">The template of the game's gift stage.</param>
    /// <param name="showing">Runs when a gift begins, with true, and when it ends, with false.</param>
    /// <param name="nameOf">Knows what players are called; without it the lobby does.</param>
    public SubGameGifts(string stage, Action<GiftManager.GiftInfo, bool>? showing = null, Func<long, string>? nameOf = null)
    {
        this.showing = showing;
        this.nameOf = nameOf ?? NameOf;
        giftView = GiftView.Create(stage);
        if (giftView is { } view) view.Object.IsActive = false;
        EventDispatcher.Instance.AddListener<Event>(EventType.OnFennikGiftEvent, OnGift);
    }

    /// <summary>A gift plays, or waits for its turn.</summary>
    public bool HasPlayingGift => playing is not null || waiting.Count > 0;

    public void Clear()
    {
        EventDispatcher.Forget(this);
        Util.DestroySceneObject(giftView);
    }

    /// <summary>Ends and begins gifts, each in a frame of its own.</summary>
    public void Update()
    {
        var now = World.Current.Time.RealNow;
        if (playing is { } gift)
        {
            if ((now - gift.startUp) * 1000 <= gift.giftLocalConfig.RunTime) return;
            playing = null;
            Util.DestroySceneObject(gift.giftObj);
            Show(gift, false);
        }
        else if (waiting.TryDequeue(out var next))
        {
            playing = next;
            Show(next, true);
            next.giftObj = ResourceManager.Instance.LoadSceneObject(next.giftLocalConfig.PreafabPath ?? "");
            next.startUp = now;
            giftView?.AddGift(next.giftObj);
            Announce(next);
        }
    }

    private static string NameOf(long uid) => FormTeamDataManager.Instance.GetPlayerDataByUid(uid)?.User?.Nickname ?? "";

    private static void Announce(GiftManager.GiftInfo gift)
    {
        var own = DataManager.Instance.uid;
        var row = gift.giftLocalConfig;
        var (isFromSelf, isForSelf) = (gift.giftEvent.FromUid == own, gift.TargetUid == own);
        if (!row.BroadcastAll && !((isFromSelf || isForSelf) && row.NoticeTime > 0)) return;
        ToastTextQueue.ToastText(
            $"{(isFromSelf ? "你" : gift.FromName)} 送给 {(isForSelf ? "你" : gift.TargetName)} 一个 {row.Name}", row.NoticeTime, ToastTextQueue.TYPE.GIFT);
    }

    private void OnGift(Event happening)
    {
        if (happening.TypeId != Event.Types.EventType.FennikGift || GiftManager.GetGiftLocalCfg(happening.Item?.TypeId ?? 0) is not { } row) return;
        waiting.Enqueue(new GiftManager.GiftInfo(new Gift(), happening, row, nameOf(happening.FromUid), nameOf(happening.TargetUid)));
    }

    private void Show(GiftManager.GiftInfo gift, bool show)
    {
        showing?.Invoke(gift, show);
        if (giftView is not { } view) return;
        view.Object.IsActive = show;
        if (!show) view.ClearGift();
    }
}
