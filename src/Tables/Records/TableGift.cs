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
    public string? ParentSceneObject; // Name of the object in the avatar's model to which the effect is attached.
    public bool BroadcastAll;
    public int RunTime; // Duration of the effect, in milliseconds.
    public float NoticeTime; // How long the message about the gift is shown, in seconds.
    [RowOf<TableItem>] public int ItemID;
    public int FennikIDDebugA;
    public int FennikIDDebugB;
    public int FennikID;
    public int BroadcastVersion;
}
