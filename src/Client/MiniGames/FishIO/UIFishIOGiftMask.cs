namespace Client;

/// <summary>Darkens the fish arena while a gift is being shown.</summary>
public sealed class UIFishIOGiftMask : SubGameGiftMask
{
    private protected override string ShowEvent => EventType.FishIOShowGift;
}
