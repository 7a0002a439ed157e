namespace Tables;

/// <summary>A level of the matching puzzle, in which players look for identical items.</summary>
public sealed class TableEliminateLevel
{
    public const string FILE_PATH = "EliminateLevel";

    public int ID;
    public int GoodsTypeCount;
    public int GoodsCount;
}
