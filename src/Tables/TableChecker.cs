/*
 * Compares loaded tables with each other and returns the mistakes as a list instead of throwing.
 * Check goes through the table kinds, tests the columns marked as references and the IDs of each,
 * and then tests the order of the bundle rows. Both the checks and the search for asset paths get
 * their values through GetCells, which pairs each value with its line in the file, and split lists
 * and maps into single keys with GetReferencedKeys. The tables themselves are only read.
 */
using System.Collections;
using System.Reflection;

namespace Tables;

/// <summary>Finds mistakes that involve several rows or tables, such as references to missing rows.</summary>
public static class TableChecker
{
    public static List<TableError> Check(TableSet tables)
    {
        List<TableError> errors = [];
        foreach (TableKind kind in TableKinds.All)
            CheckTable(kind, tables, errors);
        CheckBundles(tables, errors);
        return errors;
    }

    /// <summary>Returns all asset paths in the tables, without checking whether the assets exist.</summary>
    public static IEnumerable<AssetReference> FindAssetPaths(TableSet tables) =>
        from kind in TableKinds.All
        from field in kind.RowType.GetFields()
        let asset = field.GetCustomAttribute<AssetAttribute>()
        where asset is not null
        from cell in GetCells(tables.Get(kind), field)
        from key in GetReferencedKeys(cell.Value)
        select new AssetReference(kind.Name, cell.Line, field.Name, string.Format(asset.Format, key));

    private static void CheckTable(TableKind kind, TableSet tables, List<TableError> errors)
    {
        ITable? table = tables.Get(kind);
        foreach (FieldInfo field in kind.RowType.GetFields())
        {
            foreach (ReferenceAttribute reference in field.GetCustomAttributes<ReferenceAttribute>())
            {
                TableKind target = TableKinds.GetByRowType(reference.RowType);
                // An empty or null target table gives an empty set, so each reference to it that
                // isn't zero or empty is reported.
                HashSet<string> known = GetColumnKeys(tables.Get(target), target.RowType.GetField(reference.Column)!);
                errors.AddRange(
                    from cell in GetCells(table, field)
                    from key in GetReferencedKeys(cell.Value)
                    where !known.Contains(key)
                    select new TableError(kind.Name, cell.Line, field.Name, $"no row of {target.Name} has {reference.Column} {key}"));
            }
        }

        // Add returns false for a value that is already in the set. AddRange runs the query in row
        // order, so the first row with an ID passes and later ones are reported.
        HashSet<object> ids = [];
        errors.AddRange(
            from cell in GetCells(table, kind.RowType.GetField("ID")!)
            where !ids.Add(cell.Value ?? "")
            select new TableError(kind.Name, cell.Line, "ID", $"{cell.Value} stands twice, look-ups find the first row only"));
    }

    /// <summary>Finds rows of the bundle table that have no effect, because an earlier row already matches their folder.</summary>
    private static void CheckBundles(TableSet tables, List<TableError> errors)
    {
        if (tables.Get<TableBundle>() is not { } bundles)
            return;
        for (int i = 0; i < bundles.Rows.Count; i++)
        {
            string folder = bundles.Rows[i].Dir ?? "";
            // Only earlier rows count. With "UI/" in row 0 and "UI/Lobby/" in row 3, row 3 is
            // reported; in the opposite order, neither is. An empty Dir matches every folder after
            // it.
            if (bundles.Rows.Take(i).FirstOrDefault(row => folder.StartsWith(row.Dir ?? "", StringComparison.Ordinal)) is { } winner)
                errors.Add(
                    new TableError(TableBundle.FILE_PATH, bundles.Lines[i], "Dir", $"is served by {winner.Name}, which stands before it"));
        }
    }

    private static HashSet<string> GetColumnKeys(ITable? table, FieldInfo column) =>
        [.. GetCells(table, column).Select(cell => ToText(cell.Value))];

    private static IEnumerable<(int Line, object? Value)> GetCells(ITable? table, FieldInfo column) =>
        table is null ? [] : table.Rows.Select((row, i) => (table.Lines[i], column.GetValue(row)));

    /// <summary>
    /// The order of the cases matters, because a list of lists is also an Array. For [[3, 10], [5,
    /// 20]] the keys are 3 and 5, while the flat list [3, 0, 5] gives 3 and 5 because zeros are
    /// dropped.
    /// </summary>
    private static IEnumerable<string> GetReferencedKeys(object? cellValue) => cellValue switch
    {
        null or 0 or "" => [],
        Dictionary<int, int> map => map.Keys.Select(key => ToText(key)),
        Array { Length: > 0 } lists when lists.GetValue(0) is Array =>
            lists.Cast<IList>().SelectMany(list => GetReferencedKeys(list.Count == 0 ? null : list[0])),
        Array list => list.Cast<object?>().SelectMany(GetReferencedKeys),
        _ => [ToText(cellValue)],
    };

    /// <summary>
    /// Keys are compared as text, so that number and text columns can share one set type.
    /// </summary>
    private static string ToText(object? value) => Convert.ToString(value) ?? "";
}
