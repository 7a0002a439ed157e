namespace Client;

/// <summary>A paw knocks a card out of somebody's hand.</summary>
public sealed class SubGameBombCatHand : SubGameBombCatNotice;
