using Mellowfig.Scripts.System;

namespace Mellowfig.Scripts.Items;

/// <summary>What is waited for while a group goes: before it, before and after each piece, after it.</summary>
public readonly record struct Delays
{
    public BoardWait? before { get; init; }

    public Func<BoardWait>? beforeevery { get; init; }

    public Func<BoardWait>? afterevery { get; init; }

    public BoardWait? after { get; init; }
}
