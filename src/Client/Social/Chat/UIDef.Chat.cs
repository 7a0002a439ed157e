/*
 * Holds the prefab paths that callers pass to UIManager, such as UISendEmoji for OpenPopWindow and
 * UIWorldChat for ShowSubPopWindow.
 */
namespace Client;

public static partial class UIDef
{
    public const string UISendEmoji = "Assets/GameRes/UI/Common/Prefabs/send_emoji.prefab";
    public const string UIWorldChat = "Assets/GameRes/NewUI/Chat/Prefabs/ui_world_chat_panel.prefab";
    public const string UIBarrage = "Assets/GameRes/UI/Common/Prefabs/barrage_ui.prefab";
    public const string UIBulletCommentPrefab = "Assets/GameRes/UI/Common/Prefabs/barragePrefab.prefab";
}
