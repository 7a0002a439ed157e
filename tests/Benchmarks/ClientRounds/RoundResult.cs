namespace Benchmarks;

/// <summary>The result of one round for the simulated new player.</summary>
/// <param name="Facts">Statistics that depend on the game, such as the player's points.</param>
internal sealed record RoundResult(bool IsWon, double Seconds, params (string Name, double Value)[] Facts);
