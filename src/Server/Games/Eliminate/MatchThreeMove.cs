namespace Server;

/// <summary>A possible swap of two neighbouring pieces on a match-three board.</summary>
/// <param name="Count">Roughly how many pieces the swap removes at once. Residents use it to find the best move.</param>
public readonly record struct MatchThreeMove(int X, int Y, int ToX, int ToY, int Count);
