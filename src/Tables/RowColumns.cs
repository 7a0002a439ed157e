using System.Reflection;

namespace Tables;

/// <summary>
/// The columns of a type of table. They are set by reflection, because compiling code for them would delay the start of the game.
/// </summary>
internal sealed class RowColumns
{
    private readonly Dictionary<string, FieldInfo> byKey = [];

    private RowColumns(Type type)
    {
        foreach (FieldInfo field in type.GetFields(BindingFlags.Public | BindingFlags.Instance))
            byKey.Add(field.Name, field);
    }

    public static RowColumns FromType(Type rowType) => new(rowType);

    public FieldInfo? FindColumn(string columnName) => byKey.GetValueOrDefault(columnName);
}
