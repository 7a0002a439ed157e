namespace Client;

/// <summary>A present that is offered for the other player.</summary>
public sealed class UITankEndGiftItem : SubGameGiftItem;
