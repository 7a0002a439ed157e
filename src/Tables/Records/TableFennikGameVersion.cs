namespace Tables;

/// <summary>The versions of the client that can play a game.</summary>
public sealed class TableFennikGameVersion
{
    public const string FILE_PATH = "FennikGameVersion";

    public int ID;
    public int[]? Versions;
}
