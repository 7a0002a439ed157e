namespace Tables;

/// <summary>A level of the item search mini-game. The items to find are listed as [word, number of items].</summary>
public sealed class TableFindSomethingLevel
{
    public const string FILE_PATH = "FindSomethingLevel";

    public int ID;
    [RowOf<TableFindSomethingKeyWords>] public int[][]? KeyWords1;
    [RowOf<TableFindSomethingKeyWords>] public int[][]? KeyWords2;
    [RowOf<TableFindSomethingKeyWords>] public int[][]? KeyWords3;
    public int TimeLimit; // Seconds.
    public int[]? KeyCountEx;
    public int Chest;
    public int ChestLimit;
    public int Magnifier;
    public int YanJiShouKuaiTime;
}
