namespace Tables;

/// <summary>The column holds an asset path, or the part of one that stands for {0} in <paramref name="format"/>.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AssetAttribute(string format = "{0}") : Attribute
{
    public string Format { get; } = format;
}
