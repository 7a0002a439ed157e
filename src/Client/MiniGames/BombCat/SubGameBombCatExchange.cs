namespace Client;

/// <summary>A notice that two players in Bomb Cat have exchanged all their cards.</summary>
public sealed class SubGameBombCatExchange : SubGameBombCatNotice;
