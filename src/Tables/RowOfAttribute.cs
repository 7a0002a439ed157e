namespace Tables;

/// <summary>Marks a column that refers to rows of another table. Zeros and empty texts refer to no row.</summary>
/// <remarks>In a list of lists, only the first value of each list is a reference. In a map, only the keys are references.</remarks>
[AttributeUsage(AttributeTargets.Field, AllowMultiple = true)]
public sealed class RowOfAttribute<T>(string column = "ID") : ReferenceAttribute(typeof(T), column)
    where T : class;
