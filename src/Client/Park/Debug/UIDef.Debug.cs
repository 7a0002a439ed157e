/*
 * Adds the prefab path of the debug movement view to UIDef.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIDebugMove = "Assets/GameRes/UI/Common/Prefabs/debug_move_view.prefab";
}
