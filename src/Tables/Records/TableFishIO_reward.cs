namespace Tables;

/// <summary>Coins by place.</summary>
public sealed class TableFishIO_reward
{
    public const string FILE_PATH = "FishIO_reward";

    public int ID;
    public int Reward;
}
