namespace Client;

/// <summary>Two have changed all their cards.</summary>
public sealed class SubGameBombCatExchange : SubGameBombCatNotice;
