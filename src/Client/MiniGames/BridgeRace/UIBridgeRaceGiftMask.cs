namespace Client;

/// <summary>Covers the screen of the bridge race while a gift is being shown.</summary>
public sealed class UIBridgeRaceGiftMask : SubGameGiftMask
{
    private protected override string ShowEvent => EventType.BridgeRaceShowGift;
}
