namespace Tables;

/// <summary>A prop that players can use on themselves or on others, such as a hammer.</summary>
public sealed class TableProps
{
    public const string FILE_PATH = "Props";

    public int ID;
    public int Type;
    public string? Name;
    public bool UseInPark;
    public int TargetType; // 1 to use it on another player, 2 to use it on oneself.
    public int Price;
    [Asset("Assets/GameRes/UI/Common/Textures/{0}.png")] public string? Icon;
    [Asset] public string? Prefab;
    public int ValidTime; // Seconds.
    public int FilterVersion;
}
