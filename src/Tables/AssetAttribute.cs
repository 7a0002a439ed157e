namespace Tables;

/// <summary>Marks a column of a table that contains asset paths.</summary>
/// <param name="format">The complete path, with {0} in place of the column's value.</param>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AssetAttribute(string format = "{0}") : Attribute
{
    public string Format { get; } = format;
}
