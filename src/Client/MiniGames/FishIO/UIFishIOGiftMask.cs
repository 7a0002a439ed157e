namespace Client;

/// <summary>Darkens the arena while a gift plays.</summary>
public sealed class UIFishIOGiftMask : UIPopWindow
{
    private GiftManager.GiftInfo? giftInfo;
    private bool closed;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        giftInfo = arg as GiftManager.GiftInfo;
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(EventType.FishIOShowGift, OnShowGift);
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.RemoveListener<GiftManager.GiftInfo, bool>(EventType.FishIOShowGift, OnShowGift);
    }

    protected override void OnFrame()
    {
        if (closed && !m_IsClose) Close();
    }

    private void OnShowGift(GiftManager.GiftInfo gift, bool show) =>
        closed |= !show && (gift.giftEvent.Item?.TypeId, gift.giftEvent.FromUid, gift.TargetUid) == (giftInfo?.giftEvent.Item?.TypeId, giftInfo?.giftEvent.FromUid, giftInfo?.TargetUid);
}
