namespace Tables;

/// <summary>How quickly a couple's dog becomes hungry, dirty and sad, and how much its owners' care helps.</summary>
public sealed class TablePetConfig
{
    public const string FILE_PATH = "PetConfig";

    public int ID;
    public int FoodMax;
    public float FoodDecayRate; // Points per hour, like all decay rates.
    public int FoodBowlMax;
    public int CleanMax;
    public float CleanDecayRate;
    public int FeelMax;
    public int PlayerAddFeelDailyMax;
    public float FeelDecayRate;
    public int FoodAddFeel;
    public int FoodAddRelation;
    public int BatheAddFeel;
    public int BatheAddRelation;
    public int PlayerWalkiesAddFeelDailyMax;
    public float PlayerWalkiesAddFeelRate;
    public int WalkiesAddRelation;
    public float FeelAddRate;
    public int TouchAddFeel;
    public int NormalIdleInterval; // In seconds, like all intervals.
    public int InteractiveIdleInterval;
    public int WalkiesActionInterval;
    [RowOf<TablePetActions>] public int WithoutCPConfusionActionID;
    public int WithoutCPConfusionInterval;
}
