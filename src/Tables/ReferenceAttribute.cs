namespace Tables;

/// <summary>The column names rows of another table by one of that table's columns.</summary>
public abstract class ReferenceAttribute(Type rowType, string column) : Attribute
{
    public Type RowType { get; } = rowType;

    public string Column { get; } = column;
}
