using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>A group of neighbouring pieces of the same colour on the match-three board.</summary>
public sealed class Combine
{
    private (int Column, int Row) latestItemPositionH = (-1, -1);
    private (int Column, int Row) latestItemPositionV = (-1, -1);

    /// <summary>The pieces in the order in which they were found. A piece where two lines cross may be listed twice.</summary>
    public List<Item> items { get; internal set; } = [];

    /// <summary>Number of pieces in the group's vertical line.</summary>
    public int vCount { get; internal set; }

    /// <summary>Number of pieces in the group's horizontal line.</summary>
    public int hCount { get; internal set; }

    public int color { get; internal set; }

    /// <summary>The special effect that the group earns.</summary>
    public ItemsTypes nextType { get; internal set; }

    public bool IsLine => hCount > 2 || vCount > 2;

    public static Combine ConvertToCombine(List<Item> pieces)
    {
        var combine = new Combine();
        foreach (var item in pieces) combine.AddPiece(item);
        combine.CorrectCombine();
        return combine;
    }

    public void AddPiece(Item item)
    {
        var (column, row) = (item.square!.col, item.square.row);
        if (items.Count == 0 || items[^1].square!.col != column)
        {
            hCount = latestItemPositionH.Row > -1 && latestItemPositionH.Row != row ? 1 : hCount + 1;
            latestItemPositionH = (column, row);
        }
        else if (items[^1].square!.row != row)
        {
            vCount = latestItemPositionV.Column > -1 && latestItemPositionV.Column != column ? 1 : vCount + 1;
            latestItemPositionV = (column, row);
        }
        if (hCount >= 1 && vCount == 0) vCount = 1;
        color = item.color;
        items.Add(item);
    }

    /// <summary>Reduces the group to its longest straight line, or to the horizontal one if both are equally long.</summary>
    internal void KeepLongestLine()
    {
        var row = FindLongestLine(item => item.square!.row);
        var column = FindLongestLine(item => item.square!.col);
        items = hCount > vCount || hCount == vCount && row.Count > 2 ? row : column;
    }

    private void CorrectCombine()
    {
        if (items.Count == 0) return;
        hCount = items.Select(item => item.square!.col).Distinct().Count();
        vCount = items.Select(item => item.square!.row).Distinct().Count();
        if (hCount == vCount)
            (hCount, vCount) = (FindLongestLine(item => item.square!.row).Count, FindLongestLine(item => item.square!.col).Count);
    }

    private List<Item> FindLongestLine(Func<Item, int> getLineNumber) =>
        [.. items.Distinct().GroupBy(getLineNumber).MaxBy(group => group.Count())!];
}
