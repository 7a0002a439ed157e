/*
 * Holds the prefab paths of windows for the puzzle and its surroundings, which callers pass to
 * UIManager to open them.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIInteractionSelect = "Assets/GameRes/UI/Common/Prefabs/ui_interactionselect.prefab";
    public const string UIWaitingSelectLevel = "Assets/GameRes/UI/Park/Prefabs/waitting_select_level.prefab";
    public const string EliminateWin = "Assets/GameRes/UI/Eliminate/Prefabs/eliminate_win.prefab";
    public const string EliminateLost = "Assets/GameRes/UI/Eliminate/Prefabs/eliminate_lost.prefab";
}
