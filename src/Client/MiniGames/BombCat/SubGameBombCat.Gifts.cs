using DefProto;
using Phase = DefProto.BombCat.Types.Phase;

namespace Client;

/// <summary>The gifts that fly at the cats, and the window that offers more of them after a round.</summary>
public sealed partial class SubGameBombCat
{
    private const int EndGiftDelay = 1200;
    private const int EggGift = 100072;
    private const int ShakeGift = 100073;
    private const int BombGift = 100074;

    private UIPopWindow? endGift;
    private bool isEndGiftDue;
    private bool hasVoted;

    /// <summary>What was thrown before the round ended and has not been seen yet: the result doesn't wait for it.</summary>
    private int lateGifts;

    /// <summary>The player has given somebody something since the round ended.</summary>
    public bool IsSendGift { get; set; }

    /// <summary>Who was chosen last for the special gift; 0 for nobody yet.</summary>
    public long SpecialTarget { get; set; }

    /// <summary>Who was chosen last after the round, and what for them.</summary>
    public (long Target, int Gift) EndChoice { get; set; }

    private void ResetGifts()
    {
        IsSendGift = isEndGiftDue = hasVoted = false;
        SpecialTarget = 0;
        EndChoice = default;
    }

    protected override bool HasGifts => true;

    protected override string NameOf(long uid) => GetPlayerName(uid);

    protected override void OnGift(GiftManager.GiftInfo gift, bool show)
    {
        var row = gift.giftLocalConfig;
        var cat = _SubGameBombCatControl?.GetSubGameBombCatModel(gift.TargetUid);
        if (!show)
        {
            lateGifts = Math.Max(lateGifts - 1, 0);
            if (row.ID == ShakeGift) cat?.PlayIdelAnim();
            return;
        }
        if (BombCatInfoData?.Phase == Phase.Settle && lateGifts == 0)
            World.Current.FindFirst<SubGameBombCatCameraControl>()?.SetGiftPos(true);
        if (cat is null || gift.giftObj is not { } effect) return;
        effect.SetParent(cat.Object.Parent);
        if (row.Type != SubGameGifts.Thrown)
        {
            // Made for players, who are taller.
            effect.Transform.LocalScale = new Vector3(0.8f);
            return;
        }
        cat.SetEggEffect(row.ID == EggGift);
        if (row.ID == EggGift) _SubGameBombCatControl!.ThrowEgg(gift.giftEvent.FromUid, cat, SubGameBombCatModel.EggDelay);
        if (row.ID == ShakeGift) cat.PlayShakeAnim();
        if (row.ID == BombGift) ThrowBomb(gift.giftEvent.FromUid, cat, row.RunTime);
    }

    /// <summary>The window of presents makes room for each one, and comes back after it.</summary>
    private void OfferGifts()
    {
        if (Gifts!.Count > lateGifts) CloseEndGift();
        else if (isEndGiftDue && !hasVoted && !endGift.IsAlive()) OpenEndGift(isFirst: false);
    }

    private void ThrowBomb(long from, SubGameBombCatModel cat, int runTime)
    {
        var arrival = runTime - SubGameBombCatModel.SootTime;
        cat.Blacken(runTime);
        _SubGameBombCatControl!.ThrowBomb(from, cat, arrival);
        UIManager.Instance.OpenEffectWindow(
            UIDef.SubGameBombGift,
            window => (window as SubGameBombGift)?.SetAimTransPos(cat.Transform.Position + Vector3.UnitY, arrival / 1000f));
    }

    private void OpenEndGift(bool isFirst)
    {
        if (SubGameManager.Instance.GetCurrentSubGame() != this
            || BombCatInfoData?.Phase != Phase.Settle
            || UIManager.Instance.IsPopWindowOpening(UIDef.SubGameBombCatEndGift))
            return;
        isEndGiftDue = true;
        UIManager.Instance.OpenPopWindow(
            UIDef.SubGameBombCatEndGift, window => endGift = window, BombCatInfoData, callBack: () => endGift = null);
        if (!isFirst) return;
        var self = GetPlayerInfo(OwnUid);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "bomb_cat_end_gift"), ("param1", self?.NormalGift?.Id ?? 0),
            ("param2", self?.SpecialGift?.Id ?? 0),
            ("param3", FormTeamDataManager.Instance.GameUid),
            ("param4", BombCatInfoData.Players.Keys.Count(SubGameManager.Instance.IsPlayerOnline)),
            ("param5", BombCatInfoData.Players.Count));
    }

    /// <summary>The player goes on to another round: the window does not come back.</summary>
    internal void ForgetEndGift() => isEndGiftDue = false;

    private void CloseEndGift()
    {
        Close(endGift);
        endGift = null;
    }
}
