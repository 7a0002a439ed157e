/*
 * Holds the asset paths of the singing windows as constants, which the stage buttons and
 * StageModeSelectPanel pass to OpenPopWindow. The compiler copies constants into the assemblies
 * that use them, so those need a rebuild after a path changes.
 */
namespace Client;

public static partial class UIDef
{
    public const string StagePeoplePrefab = "Assets/GameRes/UI/Stage/Prefabs/ui_stage_people.prefab";
    public const string UIStageActivityModeSelect = "Assets/GameRes/UI/Stage/Prefabs/ui_stageActivityModeSelect.prefab";
    public const string UIStageActivitySingSeat = "Assets/GameRes/UI/Stage/Prefabs/ui_stageActivitySeat.prefab";
    public const string UIStageActivityTroopGrade = "Assets/GameRes/UI/Stage/Prefabs/ui_stageActivityTroopGrade.prefab";
    public const string UIStageActivityTroopFireworks = "Assets/GameRes/UI/Stage/Prefabs/ui_stageActivityTroopFireworks.prefab";
    public const string UIStageActivityTroopHandBouquet = "Assets/GameRes/UI/Stage/Prefabs/ui_stageActivityTroopHandBouquet.prefab";
    public const string UIStageActivityVoteSb = "Assets/GameRes/UI/Stage/Prefabs/ui_stageActivityVoteSb.prefab";
    /// <summary>
    /// The ranking button and the elimination mode both open this window.
    /// </summary>
    public const string UIStageActivitySingDetails = "Assets/GameRes/UI/Stage/Prefabs/ui_stageActivitySingDetails.prefab";
}
