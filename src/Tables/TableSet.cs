namespace Tables;

/// <summary>
/// The tables of one world or one server. Before it is loaded a table is present and empty;
/// one whose text is missing or malformed is absent.
/// </summary>
public sealed class TableSet
{
    private readonly Dictionary<Type, ITable?> tables = TableKinds.All.ToDictionary(kind => kind.RowType, kind => (ITable?)kind.Empty);

    public Table<T>? Get<T>()
        where T : class => (Table<T>?)tables[typeof(T)];

    public ITable? Get(TableKind kind) => tables[kind.RowType];

    /// <summary>
    /// Loads every table in load order. <paramref name="findText"/> may look into this set: the folders of
    /// the asset bundles are themselves a table, replaced in its turn.
    /// </summary>
    public List<TableError> LoadAll(Func<TableKind, string?> findText, bool strict = false)
    {
        List<TableError> errors = [];
        foreach (TableKind kind in TableKinds.All)
            errors.AddRange(Load(kind, findText(kind), strict));
        return errors;
    }

    /// <summary>Replaces one table. Rows that callers still hold keep their values.</summary>
    public List<TableError> Load(TableKind kind, string? text, bool strict = false)
    {
        TableReader reader = new(kind.Name, strict);
        tables[kind.RowType] = kind.Read(reader, text);
        return reader.Errors;
    }
}
