namespace Client;

/// <summary>Covers the game while a gift plays.</summary>
public sealed class UISubGameEliminateGiftMask : UIPopWindow<GiftManager.GiftInfo>
{
    private GiftManager.GiftInfo? giftInfo;

    protected override void OnOpened(GiftManager.GiftInfo? arg)
    {
        giftInfo = arg;
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(EventType.SubGameEliminateGiftShowGift, OnShowGift);
    }

    private void OnShowGift(GiftManager.GiftInfo gift, bool show)
    {
        if (!show && giftInfo?.giftEvent is { } own && gift.giftEvent is { } ended && ended.Item?.TypeId == own.Item?.TypeId && ended.FromUid == own.FromUid && ended.TargetUid == own.TargetUid) Close();
    }
}
