namespace Mellowfig.Scripts.Blocks;

/// <summary>A kind of block with several layers, the first one first.</summary>
public sealed class LayeredBlock : Component
{
    public Square[] layers = [];
}
