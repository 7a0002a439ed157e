namespace Tables;

/// <summary>Lists all types of tables. The list is generated during the build from the record classes with a FILE_PATH.</summary>
public static partial class TableKinds
{
    public static TableKind GetByRowType<T>()
        where T : class => GetByRowType(typeof(T));

    public static TableKind GetByRowType(Type rowType) => All.First(kind => kind.RowType == rowType);
}
