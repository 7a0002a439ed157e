namespace Tables;

/// <summary>The coins that players win for their final rank in the fish arena.</summary>
public sealed class TableFishIO_reward
{
    public const string FILE_PATH = "FishIO_reward";

    public int ID;
    public int Reward;
}
