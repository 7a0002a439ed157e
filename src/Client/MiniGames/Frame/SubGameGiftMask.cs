namespace Client;

/// <summary>Darkens a game while a gift plays, and goes with it.</summary>
public abstract class SubGameGiftMask : UIPopWindow
{
    private GiftManager.GiftInfo? giftInfo;
    private bool closed;

    /// <summary>Tells that a gift begins or has ended.</summary>
    private protected abstract string ShowEvent { get; }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        giftInfo = arg as GiftManager.GiftInfo;
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(ShowEvent, OnShowGift);
    }

    /// <summary>Stays for the next gift: what lies below would only flash up between them.</summary>
    protected override void OnFrame()
    {
        if (closed && !m_IsClose && SubGameManager.Instance.GetCurrentSubGame()?.Gifts is not { HasPlayingGift: true }) Close();
    }

    private void OnShowGift(GiftManager.GiftInfo gift, bool show) =>
        closed |= !show
            && (gift.giftEvent.Item?.TypeId, gift.giftEvent.FromUid, gift.TargetUid)
                == (giftInfo?.giftEvent.Item?.TypeId, giftInfo?.giftEvent.FromUid, giftInfo?.TargetUid);
}
