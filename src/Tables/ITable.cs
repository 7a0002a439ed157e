namespace Tables;

/// <summary>A table whose row type is known at run time only, as checks over all tables need it.</summary>
public interface ITable
{
    IReadOnlyList<object> Rows { get; }

    IReadOnlyList<int> Lines { get; }
}
