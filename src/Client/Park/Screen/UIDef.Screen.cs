/*
 * Holds the prefab paths that callers pass to UIManager to open windows. They are plain strings,
 * so the compiler can't notice when a prefab has been moved or renamed.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIFindPlayer = "Assets/GameRes/UI/Common/Prefabs/find_player.prefab";
    public const string UIPlayerInfo = "Assets/GameRes/UI/Common/Prefabs/player_info_view.prefab";
    public const string UITransferScene = "Assets/GameRes/UI/Common/Prefabs/transfer_window.prefab";
    public const string UIParkNotice = "Assets/GameRes/UI/Common/Prefabs/park_notice.prefab";
    public const string UIVisitPark = "Assets/GameRes/UI/Common/Prefabs/visit_park.prefab";
    public const string UIWaitBox = "Assets/GameRes/UI/Park/Prefabs/waitting_invitee_box.prefab";
    /// <summary>
    /// SceneParkController.OnClickMap uses a shorter path, without the Assets/GameRes folder and
    /// the extension, so a change here must be repeated there.
    /// </summary>
    public const string UIParkMap = "Assets/GameRes/UI/Park/Prefabs/map_view.prefab";
    public const string UIMain = "Assets/GameRes/UI/Common/Prefabs/main_ui.prefab";
    public const string UIPlayerInteractivePanel = "Assets/GameRes/UI/Common/Prefabs/player_interactive_panel.prefab";
    public const string UIInteractiveTip = "Assets/GameRes/UI/Common/Prefabs/interactive_tip.prefab";
}
