namespace Tables;

/// <summary>A number of coins that players can buy for money.</summary>
public sealed class TableRecharge
{
    public const string FILE_PATH = "Recharge";

    public int ID;
    public int Price; // Hundredths of the currency unit.
    public int Amount;
    public string? Desc;
    public string? Platform;
    public int FennikID;
    public string? FennikPID;
}
