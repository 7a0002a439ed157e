namespace Server;

/// <summary>Pieces that go together.</summary>
/// <param name="AddsStep">They leave a piece of all colours, which earns one more move.</param>
/// <param name="IsSpecial">Their shape has earned something.</param>
public readonly record struct MatchThreeStrike(int Count, bool AddsStep, bool IsSpecial);
