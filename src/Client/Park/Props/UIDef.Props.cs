/*
 * Holds the asset paths for the prop windows and for effects on players. ChoosePropsController
 * chooses between the two windows, and PropsManager loads the hammer and the glove.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIChooseProps = "Assets/GameRes/UI/Payment/Prefabs/choose_props.prefab";
    public const string UIChoosePropsWithTarget = "Assets/GameRes/UI/Payment/Prefabs/choose_props_with_target.prefab";
    public const string EffectHammer = "Assets/Art_Demo/Effects/Prefab/hammerPrefab.prefab";
    public const string EffectHammerDizz = "Assets/Art_Demo/Effects/Prefab/stun.prefab";
    public const string EffectPlayerTrail = "Assets/Art_Demo/Effects/Prefab/player_trail_effect.prefab";
    /// <summary>
    /// This is not an interpolated string, so {camp} stays in the path as text until a caller
    /// replaces it.
    /// </summary>
    public const string EffectGhostFlag = "Assets/Art_Demo/Effects/Prefab/ghost_flag_{camp}.prefab";
    public const string EffectGhostState = "Assets/Art_Demo/Effects/Prefab/player_ghost.prefab";
    public const string EffectChallengeCup = "Assets/Art_Demo/Effects/Prefab/challenge_cup.prefab";
    public const string EffectGlove = "Assets/Art_Demo/Environment/RomanticPark/Prefabs/Glove.prefab";
}
