namespace Benchmarks;

/// <summary>How a round went for the newcomer.</summary>
/// <param name="Facts">What else is worth knowing of this game.</param>
internal sealed record RoundResult(bool IsWon, double Seconds, params (string Name, double Value)[] Facts);
