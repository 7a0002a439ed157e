/*
 * Holds the asset paths of the Gobang prefabs as constants, so that callers don't repeat the
 * strings.
 */
namespace Client;

public static partial class UIDef
{
    public const string SubGameGobangMainUI = "Assets/Art_MiniGame/Content/Gobang/Prefabs2D/MainUI_Gobang.prefab";
    public const string SubGameGobangEndGiftUI = "Assets/Art_MiniGame/Content/Gobang/Prefabs2D/Gobang_end_gift.prefab";
    public const string SubGameGobangExit = "Assets/Art_MiniGame/Content/Gobang/Prefabs2D/Gobang_Exit.prefab";
}
