namespace Client;

public static partial class UIDef
{
    public const string SubGameEliminate = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminate_Main";
    public const string SubGameEliminateStart = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateStart";
    public const string SubGameElimianteWin = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateWin";
    public const string SubGameElimianteLost = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateLose";
    public const string SubGameEliminateSpectator = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateSpectator";
    public const string SubGameEliminateGift = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateGift";
    public const string SubGameEliminateGiftMask = "Assets/Art_MiniGame/Content/Eliminate/Prefabs2D/UIEliminateGiftMask";
}
