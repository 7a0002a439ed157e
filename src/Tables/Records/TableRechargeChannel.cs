namespace Tables;

/// <summary>A payment method for buying coins.</summary>
public sealed class TableRechargeChannel
{
    public const string FILE_PATH = "RechargeChannel";

    public int ID;
    public string? Type;
    public string? Icon; // The payment window looks for this file in its own folder.
    public string? Desc;
    public string? Platform;
    public int Order;
}
