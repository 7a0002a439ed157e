namespace Server;

/// <summary>Pieces that disappear together on a match-three board, and damage the other team.</summary>
/// <param name="EarnsExtraMove">Whether the player gets an extra move for this group.</param>
/// <param name="IsSpecial">Whether the group has earned a special power by its shape.</param>
public readonly record struct MatchThreeStrike(int Count, bool EarnsExtraMove, bool IsSpecial);
