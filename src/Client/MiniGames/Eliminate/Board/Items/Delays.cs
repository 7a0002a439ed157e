using Mellowfig.Scripts.System;

namespace Mellowfig.Scripts.Items;

/// <summary>
/// What the board waits for while it removes a group of pieces: before and after the group, and before and after each piece.
/// </summary>
public readonly record struct Delays
{
    public BoardWait? before { get; init; }

    public Func<BoardWait>? beforeevery { get; init; }

    public Func<BoardWait>? afterevery { get; init; }

    public BoardWait? after { get; init; }
}
