namespace Tables;

/// <summary>Settings of the ranked mode, in one row.</summary>
public sealed class TableQualifying_Config
{
    public const string FILE_PATH = "Qualifying_Config";

    public int ID;
    public int RecordMinThreshold;
}
