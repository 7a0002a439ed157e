namespace Tables;

/// <summary>The message for players who are banned.</summary>
public sealed class TableTipConfig
{
    public const string FILE_PATH = "TipConfig";

    public int ID;
    public string? BlacklistTip;
}
