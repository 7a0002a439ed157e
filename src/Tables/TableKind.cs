namespace Tables;

/// <summary>Describes a table: its name, the class of its rows, and the path of its file.</summary>
public sealed class TableKind
{
    private readonly Func<TableReader, string?, ITable?> read;

    private TableKind(string name, Type rowType, ITable empty, Func<TableReader, string?, ITable?> read)
    {
        Name = name;
        RowType = rowType;
        EmptyTable = empty;
        this.read = read;
    }

    public string Name { get; }

    public Type RowType { get; }

    public string AssetPath => $"Assets/GameRes/Table/{Name}.json";

    internal ITable EmptyTable { get; }

    internal static TableKind Of<T>(string name)
        where T : class, new() =>
        new(name, typeof(T), new Table<T>([], []), (reader, text) => reader.ReadTable<T>(text));

    internal ITable? Read(TableReader reader, string? text) => read(reader, text);
}
