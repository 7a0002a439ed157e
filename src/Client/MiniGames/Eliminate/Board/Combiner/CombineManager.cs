using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>
/// Finds groups of matching pieces on the board, joins lines that cross, and determines which special effect each group earns.
/// </summary>
public sealed class CombineManager
{
    private readonly BonusItemCombiner bonusItemCombiner = new();

    public List<Combine> GetCombines(FieldBoard field) => GetCombines(field, out _);

    /// <param name="allFoundCombines">All lines of three or more pieces, before crossing lines are joined.</param>
    public List<Combine> GetCombines(FieldBoard field, out List<Combine> allFoundCombines)
    {
        var (found, dic) = (new List<Combine>(), new Dictionary<Item, Combine>());
        var (columns, rows) = (field.fieldData!.maxCols, field.fieldData.maxRows);
        for (var row = 0; row < rows; row++)
            for (var col = 0; col < columns; col++) Check(col, row, vChecking: false);
        for (var col = 0; col < columns; col++)
            for (var row = 0; row < rows; row++) Check(col, row, vChecking: true);
        allFoundCombines = found;
        return CheckCombines(dic, found);

        void Check(int col, int row, bool vChecking)
        {
            if (field.GetSquare(col, row)?.Item is not { falling: false, destroying: false } item) return;
            var before = vChecking ? item.GetTopItem() : item.GetLeftItem();
            if (!IsAlike(before, item) || !dic.TryGetValue(before!, out var combine)) combine = new Combine();
            combine.Add(item);
            dic[item] = combine;
            if (combine.IsLine && !found.Contains(combine)) found.Add(combine);
        }
    }

    /// <param name="dic">For each piece, the last group in which it was found.</param>
    public List<Combine> CheckCombines(Dictionary<Item, Combine> dic, List<Combine> found)
    {
        var (result, done) = (new List<Combine>(), new HashSet<Combine>());
        if (found.Count >= 2) Join(dic, found, result, done);
        foreach (var combine in found)
        {
            if (result.Contains(combine) || done.Contains(combine) || combine.items.Count == 0) continue;
            combine.nextType = bonusItemCombiner.GetBonusCombine(combine, out var cells);
            if (combine.nextType != ItemsTypes.NONE)
            {
                combine.items = [.. cells!.Where(cell => cell.itemRef is not null).Select(cell => cell.itemRef!)];
                result.Add(combine);
            }
            else if (combine.IsLine)
            {
                combine.KeepLine();
                if (combine.items.Count > 2) result.Add(combine);
            }
        }
        return result;
    }

    private static bool IsAlike(Item? before, Item item) =>
        before is { Combinable: true, currentType: not (ItemsTypes.MULTICOLOR or ItemsTypes.INGREDIENT) }
            && item.Combinable
            && before.color == item.color;

    private void Join(Dictionary<Item, Combine> dic, List<Combine> found, List<Combine> result, HashSet<Combine> done)
    {
        foreach (var combine in found)
        {
            if (done.Contains(combine)) continue;
            var other = combine.items.Select(item => dic.GetValueOrDefault(item)).FirstOrDefault(
                known => known is { IsLine: true } && known != combine && !done.Contains(known));
            if (other is null) continue;
            var merged = MergeCombines(combine, other);
            done.Add(combine);
            done.Add(other);
            result.Remove(other);
            result.Add(merged);
            foreach (var item in merged.items) dic[item] = merged;
        }
    }

    /// <summary>Joins two lines that cross. If the joined shape earns no special effect, only its longest line is kept.</summary>
    private Combine MergeCombines(Combine one, Combine other)
    {
        var merged = new Combine
        {
            hCount = one.hCount + other.hCount - 1, vCount = one.vCount + other.vCount - 1, color = one.color,
            items = [.. one.items, .. other.items]
        };
        merged.nextType = bonusItemCombiner.GetBonusCombine(merged, out _);
        if (merged.nextType != ItemsTypes.NONE) return merged;
        merged.KeepLine();
        return merged;
    }
}
