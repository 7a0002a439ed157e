using DefProto;

namespace Client;

/// <summary>Offers the player a gift for their teammate after a level, and shows the opponents' progress in a ranked match.</summary>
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

    /// <summary>Whether this is a ranked match, in which two pairs play the same levels.</summary>
    internal static bool IsRanked =>
        FormTeamDataManager.Instance.GetHouseGameData()?.GameData?.QualifyingParam is { } param
            && (int)param.QualifyingGameType == (int)SubGameType.FindSomething;

    private void ResetGiftState()
    {
        giftIcon.Hide();
        showGiftIconCall = null;
        showGiftIcon = hasGiftIcon = hasGift = waittingGiftEndPush = false;
        sendingGiftId = 0;
    }

    private void ShowGiftIcon(Vector3? startPosition)
    {
        if (hasGiftIcon) return;
        hasGiftIcon = true;
        giftIcon.Show(startPosition, () =>
        {
            showGiftIcon = true;
            showGiftIconCall?.Invoke();
        });
    }

    private void EndGift(GiftGoods offer)
    {
        hasGift = true;
        // If the teammate has left, skip the gift and show the victory right away.
        if (FormTeamDataManager.Instance.GetPartner() is not { } partner) return;
        waittingGiftEndPush = true;
        UIManager.Instance.OpenPopWindow(UIDef.FindSomethingGift, window => giftOffer = window, new UISeekLevelGift.Arg(
            partner, offer, () => sendingGiftId = offer.Id, _ => otherChooses.IsActive = waittingGiftEndPush));
    }

    /// <summary>When the player's gift has been announced, tells the server that they have finished choosing.</summary>
    private void OnGiftEvent(Event giftEvent)
    {
        if (sendingGiftId == 0 || giftEvent.TypeId != Event.Types.EventType.FennikGift
            || giftEvent.Item?.TypeId != sendingGiftId || giftEvent.FromUid != DataManager.Instance.uid) return;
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
        // Don't show the victory while a player is still choosing a gift, or while a gift is being shown.
        if (!hasGift || waittingGiftEndPush || Game is { Gifts.HasPlayingGift: true } || giftOffer is { IsAlive: true, m_IsClose: false })
            return;
        hasGift = false;
        otherChooses.IsActive = false;
        UIManager.Instance.OpenPopWindow(UIDef.FindSomethingWin);
    }

    private void SetGiftMaskVisible(bool isVisible)
    {
        if (isVisible) UIManager.Instance.OpenPopWindow(UIDef.FindSomethingGiftMask, window => giftMask = window);
        else if (giftMask.IsAlive()) giftMask.Close();
    }

    private void SetUpOpponentProgress()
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
