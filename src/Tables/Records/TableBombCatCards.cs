namespace Tables;

/// <summary>The deck for a number of players: how many cards of each kind.</summary>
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
