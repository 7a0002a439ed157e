/*
 * Gives the prefab paths of general activity UI and of one window for the apple contest. They must
 * match the asset paths exactly.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIActivityBaseUI = "Assets/GameRes/UI/Activity/Prefabs/activity_base_ui.prefab";
    public const string UIAppleContestSendWorm = "Assets/GameRes/UI/AppleContest/Prefabs/apple_contest_send_worm.prefab";
    public const string UIActivityInfo = "Assets/GameRes/UI/Activity/Prefabs/activity_info.prefab";
    public const string UIActiviyPrefab = "Assets/GameRes/UI/Activity/Prefabs/ui_activityTemplate.prefab";
}
