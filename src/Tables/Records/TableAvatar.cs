namespace Tables;

/// <summary>An avatar, which is the character that represents a player in the park.</summary>
public sealed class TableAvatar
{
    public const string FILE_PATH = "Avatar";

    public int ID;
    public string? Name;
    public int Price; // In coins, for the time in ValidTime. Everyone may wear avatars that cost 0.
    [Asset] public string? HeadIcon;
    [Asset("Assets/GameRes/UI/ChooseAvatar/Textures/{0}.png")] public string? Icon;
    [Asset] public string? Prefab;
    public float Radius;
    public int ValidTime; // How long a purchase lasts, in seconds.
}
