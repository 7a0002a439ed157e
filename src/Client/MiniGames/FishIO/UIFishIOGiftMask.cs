namespace Client;

/// <summary>Darkens the arena while a gift plays.</summary>
public sealed class UIFishIOGiftMask : SubGameGiftMask
{
    private protected override string ShowEvent => EventType.FishIOShowGift;
}
