/*
 * Holds the prefab paths by which callers tell UIManager which gift window to open, as a popup or
 * as a sub-window.
 */
namespace Client;

public static partial class UIDef
{
    public const string UISendFKGift = "Assets/GameRes/UI/Payment/Prefabs/send_FKgift.prefab";
    public const string UISendFKGiftFixed = "Assets/GameRes/UI/Payment/Prefabs/send_FKgift_fixed.prefab";
    public const string UISendFKGiftFixedItem = "Assets/GameRes/UI/Payment/Prefabs/send_FKgift_fixed_item.prefab";
    public const string UIDebugGift = "Assets/GameRes/NewUI/CommonPop/Prefabs/debug_gift.prefab";
}
