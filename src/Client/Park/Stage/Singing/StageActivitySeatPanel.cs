namespace Client;

/// <summary>The list of people on the stage that opens from the singing contest buttons.</summary>
public sealed class StageActivitySeatPanel : UIStagePeople;
