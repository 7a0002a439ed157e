namespace Tables;

/// <summary>A table with any type of rows, for code that handles all tables in the same way.</summary>
public interface ITable
{
    IReadOnlyList<object> Rows { get; }

    IReadOnlyList<int> Lines { get; }
}
