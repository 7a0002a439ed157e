namespace Tables;

/// <summary>An item that players can catch, find or win.</summary>
public sealed class TableItem
{
    public const string FILE_PATH = "Item";

    public int ID;
    public int Type; // 1 for an avatar. The item and the avatar have the same ID.
    public string? Name;
    [Asset("Assets/GameRes/UI/Park/Textures/Item/{0}.png")] public string? Icon;
    public int ValidTime; // Seconds.
}
