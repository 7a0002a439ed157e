namespace Client;

/// <summary>The list of people on the stage, as opened from the buttons for a singing contest.</summary>
public sealed class StageActivitySeatPanel : UIStagePeople;
