using System.Reflection;

namespace Tables;

/// <summary>
/// A table with the game's settings or content. Rows stay in the order of the file, because searches return the first match.
/// </summary>
public sealed class Table<T> : ITable
    where T : class
{
    private readonly Array rowIds;

    internal Table(List<T> rows, IReadOnlyList<int> lines)
    {
        Rows = rows;
        Lines = lines;
        rowIds = ReadIds(rows);
    }

    /// <summary>The rows. All callers share this list, and must not change it.</summary>
    public List<T> Rows { get; }

    /// <summary>The line in the table's file at which each row begins.</summary>
    public IReadOnlyList<int> Lines { get; }

    IReadOnlyList<object> ITable.Rows => Rows;

    public T? Find(int id) => FindKey(id);

    public T? Find(string id) => FindKey(id);

    private T? FindKey<TKey>(TKey id)
    {
        int index = rowIds is TKey[] keys ? Array.IndexOf(keys, id) : -1;
        return index < 0 ? null : Rows[index];
    }

    private static Array ReadIds(List<T> rows)
    {
        FieldInfo id = typeof(T).GetField("ID") ?? throw new InvalidOperationException($"{typeof(T).Name} has no ID");
        Array ids = Array.CreateInstance(id.FieldType, rows.Count);
        for (int i = 0; i < rows.Count; i++)
            ids.SetValue(id.GetValue(rows[i]), i);
        return ids;
    }
}
