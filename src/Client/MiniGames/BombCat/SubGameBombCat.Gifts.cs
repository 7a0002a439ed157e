using DefProto;
using Phase = DefProto.BombCat.Types.Phase;

namespace Client;

/// <summary>The gifts that fly at the cats, and the window that offers more of them after a round.</summary>
public sealed partial class SubGameBombCat
{
    private const int EndGiftDelay = 1200;
    private const int GiftAtCat = 17;
    private const int EggGift = 100072;
    private const int ShakeGift = 100073;
    private const int BombGift = 100074;

    private readonly Queue<GiftManager.GiftInfo> waiting_gifts = [];
    private GiftManager.GiftInfo? playing_gift;
    private UIPopWindow? endGift;
    private bool isEndGiftDue;
    private bool hasVoted;

    /// <summary>The player has given somebody something since the round ended.</summary>
    public bool IsSendGift { get; set; }

    /// <summary>Who was chosen last for the special gift; 0 for nobody yet.</summary>
    public long SpecialTarget { get; set; }

    /// <summary>Who was chosen last after the round, and what for them.</summary>
    public (long Target, int Gift) EndChoice { get; set; }

    private void ResetGifts()
    {
        IsSendGift = isEndGiftDue = hasVoted = false;
        CloseEndGift();
        SpecialTarget = 0;
        EndChoice = default;
    }

    private void OnFennikGiftEvent(Event happening)
    {
        if (BombCatInfoData?.Phase == Phase.Settle) World.Current.FindFirst<SubGameBombCatCameraControl>()?.SetGiftPos(true);
        if (happening.TypeId != Event.Types.EventType.FennikGift || TableManager.Instance.GetGiftByID(happening.Item?.TypeId ?? 0) is not { } row) return;
        waiting_gifts.Enqueue(new GiftManager.GiftInfo(new Gift(), happening, row, GetPlayerName(happening.FromUid), GetPlayerName(happening.TargetUid)));
    }

    private void GiftUpdate(Phase phase)
    {
        var now = World.Current.Time.RealNow;
        if (playing_gift is { } gift && (now - gift.startUp) * 1000 > gift.giftLocalConfig.RunTime)
        {
            Util.DestroySceneObject(gift.giftObj);
            if (gift.giftLocalConfig.ID == ShakeGift) FindCat(gift)?.PlayIdelAnim();
            playing_gift = null;
        }
        if (playing_gift is null && waiting_gifts.TryDequeue(out var next)) Play(next, now);
        // The window makes room for a gift, and comes back after it.
        if (playing_gift is not null || phase != Phase.Settle) CloseEndGift();
        else if (isEndGiftDue && !hasVoted && !endGift.IsAlive()) OpenEndGift(isFirst: false);
    }

    private SubGameBombCatModel? FindCat(GiftManager.GiftInfo gift) => _SubGameBombCatControl?.GetSubGameBombCatModel(gift.TargetUid);

    private void Play(GiftManager.GiftInfo gift, double now)
    {
        var row = gift.giftLocalConfig;
        if (ResourceManager.Instance.LoadSceneObject(row.PreafabPath ?? "") is not { } effect) return;
        if (row.Type == GiftAtCat && FindCat(gift) is { } cat)
        {
            effect.SetParent(cat.Object.Parent);
            cat.SetEggEffect(row.ID == EggGift);
            if (row.ID == EggGift) _SubGameBombCatControl!.ThrowEgg(gift.giftEvent.FromUid, cat, SubGameBombCatModel.EggDelay);
            if (row.ID == ShakeGift) cat.PlayShakeAnim();
            if (row.ID == BombGift) ThrowBomb(gift.giftEvent.FromUid, cat, row.RunTime);
        }
        gift.giftObj = effect;
        gift.startUp = now;
        playing_gift = gift;
        var (isFromSelf, isForSelf) = (gift.giftEvent.FromUid == OwnUid, gift.TargetUid == OwnUid);
        if (row.BroadcastAll || (row.NoticeTime > 0 && (isFromSelf || isForSelf)))
            ToastTextQueue.ToastText($"{(isFromSelf ? "你" : gift.FromName)} 送给 {(isForSelf ? "你" : gift.TargetName)} 一个 {row.Name}", row.NoticeTime, ToastTextQueue.TYPE.GIFT);
    }

    private void ThrowBomb(long from, SubGameBombCatModel cat, int runTime)
    {
        var arrival = runTime - SubGameBombCatModel.SootTime;
        cat.Blacken(runTime);
        _SubGameBombCatControl!.ThrowBomb(from, cat, arrival);
        UIManager.Instance.OpenEffectWindow(UIDef.SubGameBombGift, window => (window as SubGameBombGift)?.SetAimTransPos(cat.Transform.Position + Vector3.UnitY, arrival / 1000f));
    }

    private void OpenEndGift(bool isFirst)
    {
        if (SubGameManager.Instance.GetCurrentSubGame() != this || BombCatInfoData?.Phase != Phase.Settle || UIManager.Instance.IsPopWindowOpening(UIDef.SubGameBombCatEndGift)) return;
        isEndGiftDue = true;
        UIManager.Instance.OpenPopWindow(UIDef.SubGameBombCatEndGift, window => endGift = window, BombCatInfoData, callBack: () => endGift = null);
        if (!isFirst) return;
        var self = GetPlayerInfo(OwnUid);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "bomb_cat_end_gift"), ("param1", self?.NormalGift?.Id ?? 0), ("param2", self?.SpecialGift?.Id ?? 0),
            ("param3", FormTeamDataManager.Instance.GameUid), ("param4", BombCatInfoData.Players.Keys.Count(SubGameManager.Instance.IsPlayerOnline)), ("param5", BombCatInfoData.Players.Count));
    }

    /// <summary>The player has closed the window themselves: it does not come back.</summary>
    internal void ForgetEndGift() => isEndGiftDue = false;

    private void CloseEndGift()
    {
        Close(endGift);
        endGift = null;
    }
}
