namespace Tables;

/// <summary>A word that describes items in the item search mini-game.</summary>
public sealed class TableFindSomethingKeyWords
{
    public const string FILE_PATH = "FindSomethingKeyWords";

    public int ID;
    public string? KeyWords;
    public int Version;
}
