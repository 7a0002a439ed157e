using System.Reflection;

namespace Tables;

/// <summary>
/// The columns of a record type. Read once for each load: setting them by reflection starts faster than compiled setters.
/// </summary>
internal sealed class RowColumns
{
    private readonly Dictionary<string, FieldInfo> byKey = [];

    private RowColumns(Type type)
    {
        foreach (FieldInfo field in type.GetFields(BindingFlags.Public | BindingFlags.Instance))
            byKey.Add(field.Name, field);
    }

    public static RowColumns Of(Type type) => new(type);

    public FieldInfo? Find(string key) => byKey.GetValueOrDefault(key);
}
