namespace Client;

/// <summary>The gifts that the players give each other during the game.</summary>
public sealed partial class SubGameEliminate
{
    protected override void OnGift(GiftManager.GiftInfo gift, bool show)
    {
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateGiftShowGift, gift, show);
        if (show) UIManager.Instance.OpenPopWindow(UIDef.SubGameEliminateGiftMask, args: gift);
    }
}
