namespace Tables;

/// <summary>A kind of ride or game in the park. Prices hold when the server names none.</summary>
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
