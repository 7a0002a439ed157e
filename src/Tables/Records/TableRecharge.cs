namespace Tables;

/// <summary>A package of coins that players can buy with real money.</summary>
public sealed class TableRecharge
{
    public const string FILE_PATH = "Recharge";

    public int ID;
    public int Price; // In hundredths of a yuan.
    public int Amount;
    public string? Desc;
    public string? Platform;
    public int FennikID;
    public string? FennikPID;
}
