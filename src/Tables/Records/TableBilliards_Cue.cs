/*
 * Holds the data of one cue in public fields, without logic of its own.
 */
namespace Tables;

/// <summary>A billiards cue that players can own, and its appearance.</summary>
public sealed class TableBilliards_Cue
{
    public const string FILE_PATH = "Billiards_Cue";

    public int ID;
    public string? Name;
    /// <summary>
    /// Matches the Quality text of a TableBilliards_CueQuality row, not its ID, so both tables must
    /// spell it alike.
    /// </summary>
    [RowOf<TableBilliards_CueQuality>(nameof(TableBilliards_CueQuality.Quality))] public string? Quality;
    public int Price;
    [Asset] public string? Icon;
    [Asset] public string? CueTemplate;
    [Asset] public string? HoleTemplate;
    [Asset] public string? TrailTemplate;
    public int ValidTime;
    public int Version;
}
