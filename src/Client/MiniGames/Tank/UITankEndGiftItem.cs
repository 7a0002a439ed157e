namespace Client;

/// <summary>A gift that the player can give their teammate after a tank battle.</summary>
public sealed class UITankEndGiftItem : SubGameGiftItem;
