namespace Client;

/// <summary>The same for the host of a singing contest.</summary>
public sealed class StageActivitySeatPanel : UIStagePeople;
