namespace Tables;

/// <summary>A prize on scratch tickets of a certain type, and how many tickets win it.</summary>
public sealed class TableQualifying_ScratchCard
{
    public const string FILE_PATH = "Qualifying_ScratchCard";

    public int ID;
    public int CardType;
    public int Bouns;
    public int Count;
    public int Coins;
}
