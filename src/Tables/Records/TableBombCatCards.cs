namespace Tables;

/// <summary>The number of cards of each type in the card game Bomb Cat. The row's ID is the maximum number of players.</summary>
public sealed class TableBombCatCards
{
    public const string FILE_PATH = "BombCatCards";

    public int ID;
    public int Bomb;
    public int Defuse;
    public int See;
    public int Detect;
    public int Rob;
    public int Force;
    public int Force2;
    public int Shuffle;
    public int Skip;
    public int Turn;
    public int DrawLast;
    public int Exchange;
    public int Knock;
}
