namespace Client;

/// <summary>Shows the gifts that players give each other during a match-three game.</summary>
public sealed partial class SubGameEliminate
{
    protected override void OnGift(GiftManager.GiftInfo gift, bool show)
    {
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateGiftShowGift, gift, show);
        if (show) UIManager.Instance.OpenPopWindow(UIDef.SubGameEliminateGiftMask, args: gift);
    }
}
