namespace Tables;

/// <summary>A thing to look for.</summary>
public sealed class TableFindSomethingKeyWords
{
    public const string FILE_PATH = "FindSomethingKeyWords";

    public int ID;
    public string? KeyWords;
    public int Version;
}
