namespace Tables;

/// <summary>A text by name.</summary>
public sealed class TableStrings
{
    public const string FILE_PATH = "Strings";

    public int ID;
    public string? Name;
    public string? Content;
}
