namespace Client;

/// <summary>Covers the tank battle while a gift is being shown.</summary>
public sealed class UITankGiftMask : SubGameGiftMask
{
    private protected override string ShowEvent => EventType.TankBattleGiftShowGift;
}
