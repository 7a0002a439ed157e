namespace Tables;

/// <summary>A type of ride or game in the park. The server can replace its prices.</summary>
public sealed class TableFacility
{
    public const string FILE_PATH = "Facility";

    public int ID;
    public string? Fname;
    public int SinglePrice;
    public int DoublePrice;
    public int FirstDoublePrice;
    public int BlindboxPoint;
}
