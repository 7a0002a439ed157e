namespace Tables;

/// <summary>
/// The column names rows of another table; 0 and empty texts name none. In a list of lists the first entry of
/// each names the row, what follows are counts or weights; in a map the keys do.
/// </summary>
[AttributeUsage(AttributeTargets.Field, AllowMultiple = true)]
public sealed class RowOfAttribute<T>(string column = "ID") : ReferenceAttribute(typeof(T), column)
    where T : class;
