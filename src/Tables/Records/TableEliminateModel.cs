namespace Tables;

/// <summary>A good of the matching puzzle.</summary>
public sealed class TableEliminateModel
{
    public const string FILE_PATH = "EliminateModel";

    public int ID;
    [Asset] public string? PreafabPath;
}
