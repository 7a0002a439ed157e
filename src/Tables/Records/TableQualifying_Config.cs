namespace Tables;

/// <summary>The settings of the ranked mode. The table has only one row.</summary>
public sealed class TableQualifying_Config
{
    public const string FILE_PATH = "Qualifying_Config";

    public int ID;
    public int RecordMinThreshold;
}
