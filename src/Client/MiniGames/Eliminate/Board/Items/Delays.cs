using Mellowfig.Scripts.System;

namespace Mellowfig.Scripts.Items;

/// <summary>Pauses before and after the removal of a group of pieces, and of each piece in it.</summary>
public readonly record struct Delays
{
    public BoardWait? before { get; init; }

    public Func<BoardWait>? beforeevery { get; init; }

    public Func<BoardWait>? afterevery { get; init; }

    public BoardWait? after { get; init; }
}
