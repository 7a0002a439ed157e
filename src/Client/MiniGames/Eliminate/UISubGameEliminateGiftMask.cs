namespace Client;

/// <summary>Covers the game while a gift plays.</summary>
public sealed class UISubGameEliminateGiftMask : SubGameGiftMask
{
    private protected override string ShowEvent => EventType.SubGameEliminateGiftShowGift;
}
