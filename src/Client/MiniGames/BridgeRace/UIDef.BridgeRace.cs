/*
 * Holds the paths of the bridge race's screens and windows. They repeat SubGameBridgeRace.Folder,
 * so moving the assets means changing both. The first result window is for winners and spectators,
 * the second for losers.
 */
namespace Client;

public static partial class UIDef
{
    public const string SubGameBridgeRaceMainUI = "Assets/Art_MiniGame/Content/BridgeRace/MainUI_BridgeRace.prefab";
    public const string SubGameBridgeRaceResultPop = "Assets/Art_MiniGame/Content/BridgeRace/UIBridgeRaceGameOver.prefab";
    public const string SubGameBridgeRaceResultPop2 = "Assets/Art_MiniGame/Content/BridgeRace/UIBridgeRaceGameOver2.prefab";
    public const string SubGameBridgeRaceGiftPop = "Assets/Art_MiniGame/Content/BridgeRace/UIBridgeRaceGift.prefab";
    public const string SubGameBridgeRaceGiftMask = "Assets/Art_MiniGame/Content/BridgeRace/UIBridgeRaceGiftMask.prefab";
}
