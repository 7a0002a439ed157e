namespace Tables;

/// <summary>A page of the window that explains a mini-game.</summary>
public sealed class TableGameTip
{
    public const string FILE_PATH = "GameTip";

    public int ID;
    [Asset] public string? ImagePath;
    public string? Des;
}
