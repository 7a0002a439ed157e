namespace Server;

/// <summary>Pieces that disappear together on a match-three board, and damage the other team.</summary>
/// <param name="EarnsExtraMove">Whether they have earned a piece that matches every colour. The player then gets an extra move.</param>
/// <param name="IsSpecial">Whether they have earned a special power by their shape.</param>
public readonly record struct MatchThreeStrike(int Count, bool EarnsExtraMove, bool IsSpecial);
