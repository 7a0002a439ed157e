namespace Mellowfig.Scripts.Blocks;

/// <summary>A block on the match-three board that consists of several layers, listed from bottom to top.</summary>
public sealed class LayeredBlock : Component
{
    public Square[] layers = [];
}
