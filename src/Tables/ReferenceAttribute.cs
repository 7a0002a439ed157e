namespace Tables;

/// <summary>Marks a column whose values must also exist in a certain column of another table.</summary>
public abstract class ReferenceAttribute(Type rowType, string column) : Attribute
{
    public Type RowType { get; } = rowType;

    public string Column { get; } = column;
}
