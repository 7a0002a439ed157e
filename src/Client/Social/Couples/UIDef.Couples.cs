/*
 * Maps window names to the prefab paths that callers pass to UIManager, for wishes, couples and
 * lucky bags.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIWishingTree = "Assets/GameRes/UI/Park/Prefabs/wishing_tree.prefab";
    public const string UIWishingDetail = "Assets/GameRes/UI/Park/Prefabs/wishing_tree_item_detail.prefab";
    public const string UITakeWishing = "Assets/GameRes/UI/Park/Prefabs/wishing_take.prefab";
    /// <summary>
    /// The names of the prefabs for UICpSelect and UICpInvite don't resemble their constants, so
    /// search by path when you look for the asset.
    /// </summary>
    public const string UICpSelect = "Assets/GameRes/UI/Park/Prefabs/CP_Promoted.prefab";
    public const string UICpInvite = "Assets/GameRes/UI/Park/Prefabs/CP_Platinum.prefab";
    public const string UICpComfirm = "Assets/GameRes/UI/Park/Prefabs/CP_Confirm.prefab";
    public const string UICpSuccess = "Assets/GameRes/UI/Park/Prefabs/CP_Success.prefab";
    /// <summary>
    /// Opened with ShowSubPopWindow, whereas the other couple windows go through OpenPopWindow.
    /// </summary>
    public const string UICpPhoto = "Assets/GameRes/UI/Park/Prefabs/CP_Photo.prefab";
    public const string UIParkourBox = "Assets/GameRes/UI/Parkour/Prefabs/parkour_box.prefab";
    public const string UIParkourBoxIntroduce = "Assets/GameRes/UI/Parkour/Prefabs/parkour_box_introduce.prefab";
    public const string UIParkourBoxGet = "Assets/GameRes/UI/Parkour/Prefabs/parkour_box_get.prefab";
}
