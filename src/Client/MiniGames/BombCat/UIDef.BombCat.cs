/*
 * Names the prefab paths of Bomb Cat's windows, so that callers pass a constant to UIManager, as
 * OnClickRunGift does. The values are fixed at compile time and must match the asset paths, whose
 * file names mix upper and lower case.
 */
namespace Client;

public static partial class UIDef
{
    public const string SubGameBombCatMainUI = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/MainUI_BombCat.prefab";
    public const string SubGameBombCatEndGift = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_end_gift.prefab";
    /// <summary>
    /// OnClickRunGift on the main screen opens SubGameBombCatSpecialGift, not this prefab.
    /// </summary>
    public const string SubGameBombCatRunGift = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_run_gift.prefab";
    public const string SubGameBombCatBomb = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_bomb.prefab";
    public const string SubGameBombCatSetCardPosition = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_set_position.prefab";
    public const string SubGameBombCatShowCard = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_show_card.prefab";
    public const string SubGameBombCatSpecialGift = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_special_gift.prefab";
    public const string SubGameBombCatExchange = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_Exchange.prefab";
    public const string SubGameBombCatRadar = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_Radar.prefab";
    public const string SubGameBombCatSteering = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_Steering.prefab";
    public const string SubGameBombCatHand = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_hand.prefab";
    /// <summary>
    /// Despite its name, this is the aiming mark shown at a bomb's target, not a gift window.
    /// </summary>
    public const string SubGameBombGift = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_aim.prefab";
    public const string SubGameBombCatEndSpectator = "Assets/Art_MiniGame/Content/BombCat/Prefabs2D/bombcat_end_spectator.prefab";
}
