/*
 * Lists the prefab paths that callers give to the UIManager to open the billiards windows, so a
 * path must change together with its asset.
 */
namespace Client;

public static partial class UIDef
{
    public const string BilliardSettlement = "Assets/Art_MiniGame/Content/Billiard/Prefabs_2D/BilliardSettlement.prefab";
    public const string BilliardGiftBoxPop = "Assets/Art_MiniGame/Content/Billiard/Prefabs_2D/Billiard_continuous.prefab";
    public const string BilliardEndGiftPop = "Assets/Art_MiniGame/Content/Billiard/Prefabs_2D/Billiard_end_gift.prefab";
    /// <summary>
    /// Opened with the same kind of argument as BilliardEndGiftPop. The sample uses it for an offer
    /// of one gift.
    /// </summary>
    public const string BilliardEndGiftPop_single = "Assets/Art_MiniGame/Content/Billiard/Prefabs_2D/Billiard_end_gift_single.prefab";
    public const string BilliardCueShop = "Assets/GameRes/Team/Billiard/Prefabs/ui_cue_shop.prefab";
    public const string BilliardCueGive = "Assets/GameRes/Team/Billiard/Prefabs/ui_give.prefab";
}
