namespace Client;

/// <summary>A notice that the direction of play has changed in Bomb Cat.</summary>
public sealed class SubGameBombCatSteering : SubGameBombCatNotice;
