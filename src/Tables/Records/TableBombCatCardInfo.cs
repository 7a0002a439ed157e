namespace Tables;

/// <summary>A type of card in the card game Bomb Cat.</summary>
public sealed class TableBombCatCardInfo
{
    public const string FILE_PATH = "BombCatCardInfo";

    public int ID;
    public string? Name;
    public string? Des;
    [Asset("Assets/Art_MiniGame/Content/BombCat/Prefabs/Card3D/{0}.prefab")] public string? TemplateName;
    [Asset] public string? Icon;
    [Asset] public string? Audio;
}
