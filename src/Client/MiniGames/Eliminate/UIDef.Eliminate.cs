/*
 * Holds the prefab paths by which the match-three game's windows are opened. SubGameEliminate
 * returns the main screen's path from ScreenPath, and the other paths are passed to UIManager when
 * a game starts, a result is due or a gift is shown.
 */
namespace Client;

public static partial class UIDef
{
    public const string SubGameEliminate = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminate_Main.prefab";
    public const string SubGameEliminateStart = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateStart.prefab";
    public const string SubGameElimianteWin = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateWin.prefab";
    public const string SubGameElimianteLost = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateLose.prefab";
    /// <summary>
    /// Takes the place of the win or lose window when this client's player isn't among the game's
    /// players.
    /// </summary>
    public const string SubGameEliminateSpectator = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateSpectator.prefab";
    public const string SubGameEliminateGift = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateGift.prefab";
    public const string SubGameEliminateGiftMask = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateGiftMask.prefab";
}
