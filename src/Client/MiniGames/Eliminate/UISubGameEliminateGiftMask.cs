namespace Client;

/// <summary>Covers the match-three game while a gift is being shown.</summary>
public sealed class UISubGameEliminateGiftMask : SubGameGiftMask
{
    private protected override string ShowEvent => EventType.SubGameEliminateGiftShowGift;
}
