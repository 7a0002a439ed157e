namespace Tables;

/// <summary>Texts for players who are shut out.</summary>
public sealed class TableTipConfig
{
    public const string FILE_PATH = "TipConfig";

    public int ID;
    public string? BlacklistTip;
}
