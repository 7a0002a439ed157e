using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Blocks;

/// <summary>One cell of the board.</summary>
public partial class Square : Component
{
    [NotASetting]
    public int row;

    [NotASetting]
    public int col;

    [NotASetting]
    public Item? Item { get; set; }

    public int GetMatchColorAround(int color) => color < 0 ? 0 : 0;
}
