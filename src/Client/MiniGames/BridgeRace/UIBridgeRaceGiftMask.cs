namespace Client;

/// <summary>Lies over the screen while a gift plays.</summary>
public sealed class UIBridgeRaceGiftMask : UIPopWindow
{
    private GiftManager.GiftInfo? giftInfo;
    private bool closed;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        giftInfo = arg as GiftManager.GiftInfo;
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(EventType.BridgeRaceShowGift, OnShowGift);
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.RemoveListener<GiftManager.GiftInfo, bool>(EventType.BridgeRaceShowGift, OnShowGift);
    }

    protected override void OnFrame()
    {
        if (!closed) return;
        closed = false;
        Close();
    }

    private void OnShowGift(GiftManager.GiftInfo gift, bool show) =>
        closed |= !show && gift.giftEvent.Item?.TypeId == giftInfo?.giftEvent.Item?.TypeId && gift.giftEvent.FromUid == giftInfo?.giftEvent.FromUid && gift.TargetUid == giftInfo?.TargetUid;
}
