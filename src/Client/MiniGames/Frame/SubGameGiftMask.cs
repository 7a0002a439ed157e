namespace Client;

/// <summary>Darkens a mini-game while a gift is being shown, and closes by itself afterwards.</summary>
public abstract class SubGameGiftMask : UIPopWindow
{
    private GiftManager.GiftInfo? giftInfo;
    private bool closed;

    /// <summary>Name of the event that is sent when a gift appears or disappears.</summary>
    private protected abstract string ShowEvent { get; }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        giftInfo = arg as GiftManager.GiftInfo;
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(ShowEvent, OnGiftShownOrHidden);
    }

    /// <summary>Closes the window only after the last gift. Otherwise, the screen would flicker between two gifts.</summary>
    protected override void OnFrame()
    {
        if (closed && !m_IsClose && SubGameManager.Instance.GetCurrentSubGame()?.Gifts is not { HasPlayingGift: true }) Close();
    }

    private void OnGiftShownOrHidden(GiftManager.GiftInfo gift, bool isShown) =>
        closed |= !isShown
            && (gift.giftEvent.Item?.TypeId, gift.giftEvent.FromUid, gift.TargetUid)
                == (giftInfo?.giftEvent.Item?.TypeId, giftInfo?.giftEvent.FromUid, giftInfo?.TargetUid);
}
