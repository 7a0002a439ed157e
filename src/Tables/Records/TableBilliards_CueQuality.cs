namespace Tables;

/// <summary>A quality level of billiards cues, and its icon.</summary>
public sealed class TableBilliards_CueQuality
{
    public const string FILE_PATH = "Billiards_CueQuality";

    public int ID;
    public string? Quality;
    [Asset] public string? Icon;
}
