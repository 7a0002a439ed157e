namespace Client;

/// <summary>A notice in Bomb Cat that a cat's paw has knocked a card out of a player's hand.</summary>
public sealed class SubGameBombCatHand : SubGameBombCatNotice;
