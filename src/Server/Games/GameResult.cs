namespace Server;

/// <summary>How a player has done in a round.</summary>
/// <param name="Rank">1 for the best; 0 where nobody is ranked.</param>
public sealed record GameResult(long Uid, int Rank = 0, int Score = 0, int Award = 0);
