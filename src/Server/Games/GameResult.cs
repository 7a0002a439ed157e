namespace Server;

/// <summary>A player's result in one round of a mini-game.</summary>
/// <param name="Rank">1 for the best player, or 0 if the game has no ranking.</param>
public sealed record GameResult(long Uid, int Rank = 0, int Score = 0, int Award = 0);
