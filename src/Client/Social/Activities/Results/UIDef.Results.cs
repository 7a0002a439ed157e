/*
 * Gives each of three contests a prefab path for its result details, its team details and its
 * score info. The values are compile-time constants, and the compiler doesn't check them against
 * the assets, so moving or renaming a prefab means changing its path here, too. Two of the
 * contests share the Activity folder.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIAppleContestDetail = "Assets/GameRes/UI/AppleContest/Prefabs/apple_contest_detail.prefab";
    public const string UIAppleContestTeamDetail = "Assets/GameRes/UI/AppleContest/Prefabs/apple_contest_team_detail.prefab";
    public const string UIGhostChaseDetail = "Assets/GameRes/UI/Activity/Prefabs/GhostChase_detail.prefab";
    public const string UIGhostChaseTeamDetail = "Assets/GameRes/UI/Activity/Prefabs/GhostChase_team_detail.prefab";
    public const string UIShiningLightDetail = "Assets/GameRes/UI/Activity/Prefabs/ShiningLight_detail.prefab";
    public const string UIShiningLightTeamDetail = "Assets/GameRes/UI/Activity/Prefabs/ShiningLight_team_detail.prefab";
    public const string UIAppleContestScoreInfo = "Assets/GameRes/UI/AppleContest/Prefabs/apple_contest_score_info.prefab";
    public const string UIGhostChaseScoreInfo = "Assets/GameRes/UI/Activity/Prefabs/GhostChase_score_info.prefab";
    public const string UIShiningLightScoreInfo = "Assets/GameRes/UI/Activity/Prefabs/ShiningLight_score_info.prefab";
}
