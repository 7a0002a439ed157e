namespace Tables;

/// <summary>All tables. The list of them, All, is written while the game is built: every record with a file of its own.</summary>
public static partial class TableKinds
{
    public static TableKind Of<T>()
        where T : class => Of(typeof(T));

    public static TableKind Of(Type rowType) => All.First(kind => kind.RowType == rowType);
}
