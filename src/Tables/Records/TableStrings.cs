namespace Tables;

/// <summary>A text that the game looks up by its name.</summary>
public sealed class TableStrings
{
    public const string FILE_PATH = "Strings";

    public int ID;
    public string? Name;
    public string? Content;
}
