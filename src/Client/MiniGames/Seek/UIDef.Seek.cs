/*
 * Holds the prefab paths of the item search as constants of the shared UIDef class.
 * SubGameFindSomething uses the main one as its ScreenPath, and others go to OpenPopWindow. The
 * compiler can't check them, so moving a prefab means changing its path here.
 */
namespace Client;

public static partial class UIDef
{
    public const string FindSomethingMainUI = "Assets/Art_MiniGame/Content/Seek/Prefabs/MainUI_Seek.prefab";
    public const string FindSomethingWin = "Assets/Art_MiniGame/Content/Seek/Prefabs/UISeekWin.prefab";
    public const string FindSomethingLose = "Assets/Art_MiniGame/Content/Seek/Prefabs/UISeekLose.prefab";
    public const string FindSomethingExit = "Assets/Art_MiniGame/Content/Seek/Prefabs/UISeekExit.prefab";
    public const string FindSomethingWait = "Assets/Art_MiniGame/Content/Seek/Prefabs/UISeekWait.prefab";
    public const string FindSomethingGift = "Assets/Art_MiniGame/Content/Seek/Prefabs/UISeekLevelGift.prefab";
    public const string FindSomethingGiftMask = "Assets/Art_MiniGame/Content/Seek/Prefabs/UISeekGiftMask.prefab";
    public const string FindSometingGameTip = "Assets/Art_MiniGame/Content/Seek/Prefabs/UIGameTip.prefab";
}
