namespace Tables;

/// <summary>An item that players can catch, find or win.</summary>
public sealed class TableItem
{
    public const string FILE_PATH = "Item";

    public int ID;
    public int Type; // 1 is an avatar of the same number.
    public string? Name;
    [Asset("Assets/GameRes/UI/Park/Textures/Item/{0}.png")] public string? Icon;
    public int ValidTime; // Seconds.
}
