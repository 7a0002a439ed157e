namespace Client;

/// <summary>A notice that a card has been knocked out of a player's hand in Bomb Cat.</summary>
public sealed class SubGameBombCatHand : SubGameBombCatNotice;
