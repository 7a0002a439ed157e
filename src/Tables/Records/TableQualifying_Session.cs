namespace Tables;

/// <summary>A season of the ranked mode, with the times at which it begins and ends.</summary>
public sealed class TableQualifying_Session
{
    public const string FILE_PATH = "Qualifying_Session";

    public int ID;
    public string? BeginTime;
    public string? EndTime;
}
