/*
 * Holds the template paths that callers pass to UIManager, which loads a window from them. A path
 * also identifies an open pop-up window: OpenPopWindow stores the resolved path as the object's
 * name and refuses a second window of that name unless forced.
 */
namespace Client;

/// <summary>The paths of the window templates. Each feature lists its own templates in its folder.</summary>
public static partial class UIDef
{
    /// <summary>
    /// ShowMsgBox returns null if this template can't be loaded or has no UIMsgBox component.
    /// </summary>
    public const string UIMsgBox = "Assets/GameRes/NewUI/CommonPop/Prefabs/msg_box.prefab";
    public const string UIHintText = "Assets/GameRes/NewUI/CommonPop/Prefabs/hint_text.prefab";
    public const string UIToastTextQueue = "Assets/GameRes/NewUI/CommonPop/Prefabs/toast_text_queue.prefab";
    public const string UIChangeSceneLoading = "Assets/GameRes/NewUI/CommonPop/Prefabs/changeSceneLoading.prefab";
    public const string UIEmptyPop = "Assets/GameRes/NewUI/CommonPop/Prefabs/empty.prefab";
    public const string UICommonNotice = "Assets/GameRes/UI/Common/Prefabs/common_notice.prefab";
    public const string UINewUserNotice = "Assets/GameRes/UI/Common/Prefabs/new_user_notice.prefab";
    public const string UIIndicator = "Assets/GameRes/UI/Common/Prefabs/indicator_spin.prefab";
    public const string UIWaittingBox = "Assets/GameRes/UI/Common/Prefabs/waitting_box.prefab";
    public const string UIWaittingBoxCountdown = "Assets/GameRes/UI/Common/Prefabs/waitting_box_countdown.prefab";
    /// <summary>
    /// Must stay a constant, because ShowSecondaryConfirm uses it as a parameter's default value.
    /// Any template passed instead needs a UIMsgSecondaryConfirm component too.
    /// </summary>
    public const string UIMsgSecondaryConfirm = "Assets/GameRes/UI/Common/Prefabs/msg_SecondaryConfirm.prefab";
    public const string UIMsgLost = "Assets/GameRes/UI/Common/Prefabs/msg_Lost.prefab";
    public const string UICommonWait = "Assets/GameRes/UI/Common/Prefabs/ui_common_waiting.prefab";
    public const string UIWaitingBoxCommon = "Assets/GameRes/UI/Common/Prefabs/waiting_box_common.prefab";
}
