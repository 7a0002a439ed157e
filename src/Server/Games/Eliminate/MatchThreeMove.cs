namespace Server;

/// <summary>Two neighbours that change places.</summary>
/// <param name="Count">How many pieces go by it at once.</param>
public readonly record struct MatchThreeMove(int X, int Y, int ToX, int ToY, int Count);
