namespace Mellowfig.Scripts.Items;

/// <summary>A piece on the board.</summary>
public partial class Item : Component
{
    /// <summary>The colour as boards travel: 11 for a piece of all colours.</summary>
    public int BoardColor => 0;
}
