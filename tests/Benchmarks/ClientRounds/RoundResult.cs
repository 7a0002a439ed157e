namespace Benchmarks;

/// <summary>The result of one round for the simulated new player.</summary>
/// <param name="Facts">Other figures, which depend on the game.</param>
internal sealed record RoundResult(bool IsWon, double Seconds, params (string Name, double Value)[] Facts);
