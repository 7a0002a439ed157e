namespace Tables;

/// <summary>A word for the items that players have to find in the item search, a mini-game.</summary>
public sealed class TableFindSomethingKeyWords
{
    public const string FILE_PATH = "FindSomethingKeyWords";

    public int ID;
    public string? KeyWords;
    public int Version;
}
