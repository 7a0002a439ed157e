/*
 * Names the prefabs of the fish arena's windows by asset path, for calls such as
 * UIManager.OpenPopWindow.
 */
namespace Client;

public static partial class UIDef
{
    public const string SubGameFishIOMainUI = "Assets/Art_MiniGame/Content/FishIO/Prefabs/UI/MainUI_FishIO.prefab";
    public const string SubGameFishIOSettleWin = "Assets/Art_MiniGame/Content/FishIO/Prefabs/UI/UIFishIOGameOver.prefab";
    /// <summary>
    /// Carries the same UIFishIOSettle class as the winning prefab, so the path alone decides which
    /// result appears.
    /// </summary>
    public const string SubGameFishIOSettleLose = "Assets/Art_MiniGame/Content/FishIO/Prefabs/UI/UIFishIOGameOver2.prefab";
    public const string SubGameFishIOGiftPop = "Assets/Art_MiniGame/Content/FishIO/Prefabs/UI/UIFishIOGift.prefab";
    public const string SubGameFishIOGiftMask = "Assets/Art_MiniGame/Content/FishIO/Prefabs/UI/UIFishIOGiftMask.prefab";
}
