using DefProto;
using Phase = DefProto.BombCat.Types.Phase;

namespace Client;

/// <summary>Shows the gifts that players give each other in Bomb Cat, and opens the gift window after a round.</summary>
public sealed partial class SubGameBombCat
{
    private const int EndGiftDelay = 1200;
    private const int EggGift = 100072;
    private const int ShakeGift = 100073;
    private const int BombGift = 100074;

    private UIPopWindow? endGiftWindow;
    private bool isEndGiftDue;
    private bool hasVoted;

    /// <summary>Number of gifts given during the round that are still being shown. They don't close the gift window.</summary>
    private int lateGifts;

    /// <summary>Whether the player has given a gift since the round ended.</summary>
    public bool IsSendGift { get; set; }

    /// <summary>The player to preselect when the window for the special gift opens again, or 0.</summary>
    public long SpecialGiftReceiver { get; set; }

    /// <summary>The player and the gift to preselect when the window after the round opens again.</summary>
    public (long Target, int Gift) LastEndGiftChoice { get; set; }

    private void ResetGiftChoices()
    {
        IsSendGift = isEndGiftDue = hasVoted = false;
        SpecialGiftReceiver = 0;
        LastEndGiftChoice = default;
    }

    protected override bool HasGifts => true;

    protected override string GetNameForGifts(long playerUid) => GetPlayerName(playerUid);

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
        if (row.Type != SubGameGifts.ThrownGiftType)
        {
            // Shrink the effect, because it was made for players, who are taller than the cats.
            effect.Transform.LocalScale = new Vector3(0.8f);
            return;
        }
        cat.SetEggEffect(row.ID == EggGift);
        if (row.ID == EggGift) _SubGameBombCatControl!.ThrowEgg(gift.giftEvent.FromUid, cat, SubGameBombCatModel.EggDelay);
        if (row.ID == ShakeGift) cat.PlayShakeAnim();
        if (row.ID == BombGift) ThrowBomb(gift.giftEvent.FromUid, cat, row.RunTime);
    }

    /// <summary>Closes the window that offers gifts while a gift is being shown, and opens it again afterwards.</summary>
    private void UpdateEndGiftWindow()
    {
        if (Gifts!.Count > lateGifts) CloseEndGiftWindow();
        else if (isEndGiftDue && !hasVoted && !endGiftWindow.IsAlive()) OpenEndGiftWindow(isFirstTime: false);
    }

    private void ThrowBomb(long throwerUid, SubGameBombCatModel targetCat, int giftDuration)
    {
        var arrival = giftDuration - SubGameBombCatModel.SootTime;
        targetCat.BlackenFur(giftDuration);
        _SubGameBombCatControl!.ThrowBomb(throwerUid, targetCat, arrival);
        UIManager.Instance.OpenEffectWindow(
            UIDef.SubGameBombGift,
            window => (window as SubGameBombGift)?.SetAimTransPos(targetCat.Transform.Position + Vector3.UnitY, arrival / 1000f));
    }

    private void OpenEndGiftWindow(bool isFirstTime)
    {
        if (SubGameManager.Instance.GetCurrentSubGame() != this
            || BombCatInfoData?.Phase != Phase.Settle
            || UIManager.Instance.IsPopWindowOpening(UIDef.SubGameBombCatEndGift))
            return;
        isEndGiftDue = true;
        UIManager.Instance.OpenPopWindow(
            UIDef.SubGameBombCatEndGift, window => endGiftWindow = window, BombCatInfoData, callBack: () => endGiftWindow = null);
        if (!isFirstTime) return;
        var self = GetPlayerInfo(OwnUid);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "bomb_cat_end_gift"), ("param1", self?.NormalGift?.Id ?? 0),
            ("param2", self?.SpecialGift?.Id ?? 0),
            ("param3", FormTeamDataManager.Instance.GameUid),
            ("param4", BombCatInfoData.Players.Keys.Count(SubGameManager.Instance.IsPlayerOnline)),
            ("param5", BombCatInfoData.Players.Count));
    }

    /// <summary>Prevents the gift window from opening again, because the player is going on to another round.</summary>
    internal void CancelEndGiftWindow() => isEndGiftDue = false;

    private void CloseEndGiftWindow()
    {
        Close(endGiftWindow);
        endGiftWindow = null;
    }
}
