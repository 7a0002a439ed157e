namespace Client;

/// <summary>Lies over the race while a gift plays.</summary>
public sealed class UIBridgeRaceGiftMask : SubGameGiftMask
{
    private protected override string ShowEvent => EventType.BridgeRaceShowGift;
}
