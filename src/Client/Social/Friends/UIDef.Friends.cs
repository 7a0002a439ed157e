/*
 * Holds the prefab paths of the picture window and the list for choosing players.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIShowImage = "Assets/GameRes/NewUI/Chat/Prefabs/ui_show_image_panel.prefab";
    public const string UIFriendList = "Assets/GameRes/UI/Common/Prefabs/ui_friendlist.prefab";
}
