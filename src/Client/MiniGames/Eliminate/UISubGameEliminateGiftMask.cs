namespace Client;

/// <summary>Covers the game while a gift plays.</summary>
public sealed class UISubGameEliminateGiftMask : UIPopWindow
{
    private GiftManager.GiftInfo? giftInfo;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        giftInfo = arg as GiftManager.GiftInfo;
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(EventType.SubGameEliminateGiftShowGift, OnShowGift);
    }

    private void OnShowGift(GiftManager.GiftInfo gift, bool show)
    {
        if (!show && giftInfo?.giftEvent is { } own && gift.giftEvent is { } ended && ended.Item?.TypeId == own.Item?.TypeId && ended.FromUid == own.FromUid && ended.TargetUid == own.TargetUid) Close();
    }
}
