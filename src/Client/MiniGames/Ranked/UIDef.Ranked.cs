/*
 * Holds the asset paths of the prefabs for ranked match results, promotions and related windows,
 * as another part of the partial class UIDef. Code elsewhere chooses between them at run time, so
 * related windows must accept the same argument.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIRankGameMatchSuccess = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_match_success.prefab";
    public const string UIRankMatchGameHistoryReward = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_history_reward_list.prefab";
    public const string UIRankGameHistoryList = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_game_history_list.prefab";
    /// <summary>
    /// The lobby chooses this or the loss window by the IsWin flag of the player's own house, and
    /// passes the same kind of data to both.
    /// </summary>
    public const string UIRankGameAccountWin = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_game_account_win.prefab";
    public const string UIRankGameAccountLoss = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_game_account_loss.prefab";
    public const string UIRankMatchDanGrading = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_match_dan_grading.prefab";
    public const string UIRankSeasonUpgradeCP = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_season_upgrade_cp.prefab";
    /// <summary>
    /// Used for a promotion whose partner reward has no paid gifts and which brings neither coins
    /// nor a card.
    /// </summary>
    public const string UIRankSeasonUpgradePartner = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_season_upgrade_partner.prefab";
    /// <summary>
    /// Used when the partner reward has no paid gifts but there are also coins or a card.
    /// Promotions that fit neither case use UIRankSeasonUpgradeCP.
    /// </summary>
    public const string UIRankSeasonUpgradeCPAndPatner =
        "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_season_upgrade_cp_and_partner.prefab";
    public const string UIRankSeasonUpgradePartnerSpecialGift =
        "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_season_upgrade_partner_special_gift.prefab";
    public const string UIRankSecondConfirm = "Assets/GameRes/Team/RankGame/Prefabs/ui_rank_secondaryconfirm.prefab";
}
