namespace Tables;

/// <summary>How many scratch tickets of a grade win what.</summary>
public sealed class TableQualifying_ScratchCard
{
    public const string FILE_PATH = "Qualifying_ScratchCard";

    public int ID;
    public int CardType;
    public int Bouns;
    public int Count;
    public int Coins;
}
