namespace Client;

/// <summary>Covers the battle while a present plays.</summary>
public sealed class UITankGiftMask : UIPopWindow
{
    private GiftManager.GiftInfo? giftInfo;
    private bool closed;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        giftInfo = arg as GiftManager.GiftInfo;
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(EventType.TankBattleGiftShowGift, OnShowGift);
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.RemoveListener<GiftManager.GiftInfo, bool>(EventType.TankBattleGiftShowGift, OnShowGift);
    }

    protected override void OnFrame()
    {
        if (!closed) return;
        closed = false;
        Close();
    }

    private void OnShowGift(GiftManager.GiftInfo gift, bool show)
    {
        var (own, other) = (giftInfo?.giftEvent, gift.giftEvent);
        closed |= !show && own?.Item?.TypeId == other.Item?.TypeId && own?.FromUid == other.FromUid && giftInfo?.TargetUid == gift.TargetUid;
    }
}
