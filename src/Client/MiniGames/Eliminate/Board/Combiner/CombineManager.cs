/*
 * Scans the board by rows and then by columns, and collects runs of three or more matching pieces
 * as lines. GetCombines hands these lines to CheckCombines, which first joins crossing ones and
 * then asks the BonusItemCombiner what each remaining line earns. A dictionary from piece to line
 * ties the steps together: the scan uses it to extend a run, and the joining step uses it to find
 * a crossing line.
 */
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>Finds groups of matching pieces on the board, and determines which special effect each group earns.</summary>
public sealed class CombineManager
{
    private readonly BonusItemCombiner bonusItemCombiner = new();

    public List<Combine> GetCombines(FieldBoard field) => GetCombines(field, out _);

    /// <summary>Returns the groups of matching pieces on the board.</summary>
    /// <param name="allFoundCombines">All lines of three or more pieces, before crossing lines are joined.</param>
    public List<Combine> GetCombines(FieldBoard field, out List<Combine> allFoundCombines)
    {
        var (found, dic) = (new List<Combine>(), new Dictionary<Item, Combine>());
        var (columns, rows) = (field.fieldData!.maxCols, field.fieldData.maxRows);
        for (var row = 0; row < rows; row++)
            for (var col = 0; col < columns; col++) Check(col, row, vChecking: false);
        // This pass must come second. It overwrites the entries of the row pass, so each scanned
        // piece ends up pointing to its vertical run, and JoinCrossingLines can get from a
        // horizontal line to the vertical one through a shared piece.
        for (var col = 0; col < columns; col++)
            for (var row = 0; row < rows; row++) Check(col, row, vChecking: true);
        allFoundCombines = found;
        return CheckCombines(dic, found);

        void Check(int col, int row, bool vChecking)
        {
            if (field.GetSquare(col, row)?.Item is not { falling: false, destroying: false } item) return;
            var previous = vChecking ? item.GetTopItem() : item.GetLeftItem();
            // A missing or different neighbour starts a new run. In a row of three equal pieces,
            // the first creates a Combine, the other two join it, and hCount reaches 3, which
            // makes it a line.
            if (!CanMatch(previous, item) || !dic.TryGetValue(previous!, out var combine)) combine = new Combine();
            combine.AddPiece(item);
            dic[item] = combine;
            if (combine.IsLine && !found.Contains(combine)) found.Add(combine);
        }
    }

    /// <summary>Joins crossing lines, and returns only valid matches.</summary>
    /// <param name="dic">The last line in which each piece was found.</param>
    public List<Combine> CheckCombines(Dictionary<Item, Combine> dic, List<Combine> found)
    {
        var (result, done) = (new List<Combine>(), new HashSet<Combine>());
        if (found.Count >= 2) JoinCrossingLines(dic, found, result, done);
        foreach (var combine in found)
        {
            if (result.Contains(combine) || done.Contains(combine) || combine.items.Count == 0) continue;
            combine.nextType = bonusItemCombiner.GetBonusCombine(combine, out var cells);
            if (combine.nextType != ItemsTypes.NONE)
            {
                // The line is changed in place, so callers also see the replaced pieces through
                // allFoundCombines.
                combine.items = [.. cells!.Where(cell => cell.itemRef is not null).Select(cell => cell.itemRef!)];
                result.Add(combine);
            }
            else if (combine.IsLine)
            {
                combine.KeepLongestLine();
                if (combine.items.Count > 2) result.Add(combine);
            }
        }
        return result;
    }

    private static bool CanMatch(Item? previous, Item item) =>
        previous is { Combinable: true, currentType: not (ItemsTypes.MULTICOLOR or ItemsTypes.INGREDIENT) }
            && item.Combinable
            && previous.color == item.color;

    private void JoinCrossingLines(
        Dictionary<Item, Combine> lineOfPiece, List<Combine> lines, List<Combine> joinedLines, HashSet<Combine> processedLines)
    {
        foreach (var combine in lines)
        {
            if (processedLines.Contains(combine)) continue;
            var crossing = combine.items.Select(item => lineOfPiece.GetValueOrDefault(item)).FirstOrDefault(
                known => known is { IsLine: true } && known != combine && !processedLines.Contains(known));
            if (crossing is null) continue;
            var merged = MergeCombines(combine, crossing);
            processedLines.Add(combine);
            processedLines.Add(crossing);
            joinedLines.Remove(crossing);
            joinedLines.Add(merged);
            // Pointing the pieces at the joined group lets a third line that crosses it find that
            // group, which is then replaced in joinedLines by the larger one.
            foreach (var item in merged.items) lineOfPiece[item] = merged;
        }
    }

    /// <summary>Joins two lines that cross. If the joined shape earns no special effect, only its longest line is kept.</summary>
    private Combine MergeCombines(Combine first, Combine second)
    {
        // The shared piece counts in both lines, hence the minus 1: a row of 3 (3 by 1) and a
        // column of 3 (1 by 3) give 3 by 3. The piece itself stays listed twice in items.
        var merged = new Combine
        {
            hCount = first.hCount + second.hCount - 1, vCount = first.vCount + second.vCount - 1, color = first.color,
            items = [.. first.items, .. second.items]
        };
        merged.nextType = bonusItemCombiner.GetBonusCombine(merged, out _);
        if (merged.nextType != ItemsTypes.NONE) return merged;
        merged.KeepLongestLine();
        return merged;
    }
}
