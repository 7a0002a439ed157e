namespace Client;

/// <summary>The turns go the other way round.</summary>
public sealed class SubGameBombCatSteering : SubGameBombCatNotice;
