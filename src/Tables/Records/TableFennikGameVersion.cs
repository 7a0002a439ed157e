namespace Tables;

/// <summary>The client versions that may play a game.</summary>
public sealed class TableFennikGameVersion
{
    public const string FILE_PATH = "FennikGameVersion";

    public int ID;
    public int[]? Versions;
}
