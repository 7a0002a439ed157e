/*
 * Keeps the settings of the race as plain fields without logic. The initial and the second scene
 * have parallel sets of brick settings, each with a refresh time, two amounts, a minimum gap and a
 * zone, so they can be tuned separately.
 */
namespace Tables;

/// <summary>The rules of the bridge race. Times are in seconds, and areas are given by their corners, as [x, z].</summary>
public sealed class TableBridgeRace_Config
{
    public const string FILE_PATH = "BridgeRace_Config";

    public int ID;
    public int BuffDoorRefreshTime;
    public int BuffDoorRefreshAmount;
    public int BuffDoorAmountMax;
    public int StartCountDown;
    public int EndCountDown;
    public int BuildBridgeWithBricksAmount;
    public int BridgeAmountPerScene;
    public int InitialSceneBrickRefreshTime;
    public int InitialSceneBrickRefreshAmount;
    public int InitialSceneBrickInitialAmount;
    public float InitialSceneBrickMinGap;
    /// <summary>
    /// The outer array lists corners, and each inner array is one [x, z] pair. The type enforces
    /// neither length.
    /// </summary>
    public float[][]? InitialSceneZone;
    public int SecondSceneBrickRefreshTime;
    public int SecondSceneBrickRefreshAmount;
    public int SecondSceneBrickInitialAmount;
    public float SecondSceneBrickMinGap;
    public float[][]? SecondSceneZone;
    public int ScenePlayerCount;
    public float[][]? SpawnZone;
    public int BricksGiftCondition;
    public int MachineHitGiftCondition;
    public int BuffGiftCondition;
    public float[][]? MachineWheelPositions;
}
