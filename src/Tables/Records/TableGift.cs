namespace Tables;

/// <summary>A gift that players can give each other, and the effect that it shows.</summary>
public sealed class TableGift
{
    public const string FILE_PATH = "Gift";

    public int ID;
    public int Type;
    public string? Name;
    public int Price;
    public int Order;
    [Asset] public string? Icon;
    public bool Following;
    public bool Watching;
    public int WatchingRadius;
    [Asset] public string? PreafabPath;
    public string? ParentSceneObject; // Child of the avatar's model that carries the effect.
    public bool BroadcastAll;
    public int RunTime; // Milliseconds.
    public float NoticeTime; // Seconds.
    [RowOf<TableItem>] public int ItemID;
    public int FennikIDDebugA;
    public int FennikIDDebugB;
    public int FennikID;
    public int BroadcastVersion;
}
