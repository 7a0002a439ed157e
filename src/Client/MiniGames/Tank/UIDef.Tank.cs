/*
 * Holds the prefab paths that are passed to UIManager to open the screens and windows of the tank
 * battle.
 */
namespace Client;

public static partial class UIDef
{
    public const string SubGameTankMainUI = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/MainUI_Tank.prefab";
    public const string SubGameTankUISettle = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITankSettle.prefab";
    public const string SubGameTankUILose = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITankLose.prefab";
    /// <summary>
    /// A path has to match its asset exactly, so the spelling UITamk can't be changed here alone.
    /// </summary>
    public const string SubGameTankUIEndGiftA = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITamkEndGiftA.prefab";
    public const string SubGameTankUIEndGiftB = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITamkEndGiftB.prefab";
    public const string SubGameTankUIGiftMask = "Assets/Art_MiniGame/Content/Tank/Prefabs/UI/UITankGiftMask.prefab";
}
