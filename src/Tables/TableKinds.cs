namespace Tables;

/// <summary>
/// Lists all types of tables. The list is generated during the build, from the record classes that have a file of their own.
/// </summary>
public static partial class TableKinds
{
    public static TableKind Of<T>()
        where T : class => Of(typeof(T));

    public static TableKind Of(Type rowType) => All.First(kind => kind.RowType == rowType);
}
