namespace Client;

/// <summary>Covers the battle while a present plays.</summary>
public sealed class UITankGiftMask : SubGameGiftMask
{
    private protected override string ShowEvent => EventType.TankBattleGiftShowGift;
}
