namespace Tables;

/// <summary>
/// Marks a column of a table that contains asset paths. If all paths are similar, the column contains only the part that replaces {0} in
/// <paramref name="format"/>.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AssetAttribute(string format = "{0}") : Attribute
{
    public string Format { get; } = format;
}
