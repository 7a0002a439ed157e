using DefProto;

namespace Client;

/// <summary>The gift that a won level offers, and how the other couple of a ranked game is doing.</summary>
public sealed partial class MainUISeek
{
    public UISeekGiftIcon giftIcon;
    public SceneObject otherChooses;
    public SceneObject rival;
    public Slider rivalProgress;
    public Text rivalText;

    private Action? showGiftIconCall;
    private bool showGiftIcon;
    private bool hasGiftIcon;
    private bool hasGift;
    private int sendingGiftId;
    private bool waittingGiftEndPush;
    private UIPopWindow? giftMask;
    private UIPopWindow? giftOffer;

    /// <summary>Two couples play the same levels against each other.</summary>
    internal static bool IsRanked =>
        FormTeamDataManager.Instance.GetHouseGameData()?.GameData?.QualifyingParam is { } param
            && (int)param.QualifyingGameType == (int)SubGameType.FindSomething;

    private void ResetGifts()
    {
        giftIcon.Hide();
        showGiftIconCall = null;
        showGiftIcon = hasGiftIcon = hasGift = waittingGiftEndPush = false;
        sendingGiftId = 0;
    }

    private void ShowGiftIcon(Vector3? from)
    {
        if (hasGiftIcon) return;
        hasGiftIcon = true;
        giftIcon.Show(from, () =>
        {
            showGiftIcon = true;
            showGiftIconCall?.Invoke();
        });
    }

    private void EndGift(GiftGoods offer)
    {
        hasGift = true;
        // Nobody is left to get one: the win is shown at once.
        if (FormTeamDataManager.Instance.GetPartner() is not { } partner) return;
        waittingGiftEndPush = true;
        UIManager.Instance.OpenPopWindow(UIDef.FindSomethingGift, window => giftOffer = window, new UISeekLevelGift.Arg(
            partner, offer, () => sendingGiftId = offer.Id, _ => otherChooses.IsActive = waittingGiftEndPush));
    }

    /// <summary>Everybody has seen the gift that was bought here.</summary>
    private void OnGiftEvent(Event happening)
    {
        if (sendingGiftId == 0 || happening.TypeId != Event.Types.EventType.FennikGift
            || happening.Item?.TypeId != sendingGiftId || happening.FromUid != DataManager.Instance.uid) return;
        sendingGiftId = 0;
        GameService.Instance.OnCSFindSomethingGiftEnd();
    }

    private void OnGiftEndPush()
    {
        if (!waittingGiftEndPush) return;
        waittingGiftEndPush = false;
        otherChooses.IsActive = false;
    }

    private void CheckEndGift()
    {
        // Whoever still chooses, or gets coins for it, isn't hurried.
        if (!hasGift || waittingGiftEndPush || Game is { Gifts.HasPlayingGift: true } || giftOffer is { IsAlive: true, m_IsClose: false })
            return;
        hasGift = false;
        otherChooses.IsActive = false;
        UIManager.Instance.OpenPopWindow(UIDef.FindSomethingWin);
    }

    private void ShowGiftMask(bool show)
    {
        if (show) UIManager.Instance.OpenPopWindow(UIDef.FindSomethingGiftMask, window => giftMask = window);
        else if (giftMask.IsAlive()) giftMask.Close();
    }

    private void BeginRivalProgress()
    {
        rival.IsActive = IsRanked;
        if (!IsRanked) return;
        EventDispatcher.Instance.AddListener<SCRoomQualifyingGamePush>(EventType.SubGameQualifyingGamePush, SubGameQualifyingGamePush);
        SubGameQualifyingGamePush(FormTeamDataManager.Instance.QualifyingGameData);
    }

    private void SubGameQualifyingGamePush(SCRoomQualifyingGamePush? push)
    {
        var progress = push?.Houses.Where(
            house => house.Key != HostAppInfo.Instance.HouseId).Select(house => (float)house.Value.Progress).LastOrDefault()
            ?? 0;
        if (!(progress >= 0)) return;
        rivalProgress.Value = progress;
        rivalText.Value = $"{progress * 100:0.##}%";
    }
}
