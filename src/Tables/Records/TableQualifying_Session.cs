namespace Tables;

/// <summary>A season of the ranked mode, with its first and last day.</summary>
public sealed class TableQualifying_Session
{
    public const string FILE_PATH = "Qualifying_Session";

    public int ID;
    public string? BeginTime;
    public string? EndTime;
}
