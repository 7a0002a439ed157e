namespace Tables;

/// <summary>A grade of cues and its badge.</summary>
public sealed class TableBilliards_CueQuality
{
    public const string FILE_PATH = "Billiards_CueQuality";

    public int ID;
    public string? Quality;
    [Asset] public string? Icon;
}
