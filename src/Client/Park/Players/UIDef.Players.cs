/*
 * Holds the asset paths of three player tip prefabs as constants, in one part of UIDef.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIPlayerTip = "Assets/GameRes/UI/Common/Prefabs/player_tip.prefab";
    public const string UIItemChangeTip = "Assets/GameRes/UI/Common/Prefabs/item_change_tip.prefab";
    public const string UIScoreIncTip = "Assets/GameRes/UI/Common/Prefabs/Star_1.prefab";
}
