namespace Tables;

/// <summary>The picture of an item in the item search mini-game, and the words that describe the item.</summary>
public sealed class TableFindSomethingPic
{
    public const string FILE_PATH = "FindSomethingPic";

    public int ID;
    [RowOf<TableFindSomethingKeyWords>] public int[]? KeyWords;
    [Asset("Assets/Art_MiniGame/Content/Seek/Image/{0}.png")] public string? Res;
    public float Width;
    public float Height;
    public int Version;
}
