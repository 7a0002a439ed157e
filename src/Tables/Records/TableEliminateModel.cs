namespace Tables;

/// <summary>An item in the matching puzzle.</summary>
public sealed class TableEliminateModel
{
    public const string FILE_PATH = "EliminateModel";

    public int ID;
    [Asset] public string? PreafabPath;
}
