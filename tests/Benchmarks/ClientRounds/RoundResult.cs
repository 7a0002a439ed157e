namespace Benchmarks;

/// <summary>How a round ended for the simulated new player.</summary>
/// <param name="Facts">More statistics about the round, such as the player's points.</param>
internal sealed record RoundResult(bool IsWon, double Seconds, params (string Name, double Value)[] Facts);
