namespace Tables;

/// <summary>A table whose type of rows isn't known in advance. It is used by code that checks all tables.</summary>
public interface ITable
{
    IReadOnlyList<object> Rows { get; }

    IReadOnlyList<int> Lines { get; }
}
