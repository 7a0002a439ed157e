namespace Tables;

/// <summary>The coins that players win in the fish arena, by their rank.</summary>
public sealed class TableFishIO_reward
{
    public const string FILE_PATH = "FishIO_reward";

    public int ID;
    public int Reward;
}
