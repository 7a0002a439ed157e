namespace Tables;

/// <summary>All tables of the client or the server. A table is empty until it is loaded, and null after an error.</summary>
public sealed class TableSet
{
    private readonly Dictionary<Type, ITable?> tables = TableKinds.All.ToDictionary(kind => kind.RowType, kind => (ITable?)kind.EmptyTable);

    public Table<T>? Get<T>()
        where T : class => (Table<T>?)tables[typeof(T)];

    public ITable? Get(TableKind kind) => tables[kind.RowType];

    /// <summary>Loads all tables.</summary>
    /// <param name="findText">Returns the text of a table, or null if it is missing.</param>
    public List<TableError> LoadAll(Func<TableKind, string?> findText, bool strict = false)
    {
        List<TableError> errors = [];
        foreach (TableKind kind in TableKinds.All)
            errors.AddRange(Load(kind, findText(kind), strict));
        return errors;
    }

    /// <summary>Loads a table, or replaces it if it is already loaded. Rows that other code has already read don't change.</summary>
    public List<TableError> Load(TableKind kind, string? text, bool strict = false)
    {
        TableReader reader = new(kind.Name, strict);
        tables[kind.RowType] = kind.Read(reader, text);
        return reader.Errors;
    }
}
