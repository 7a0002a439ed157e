/*
 * Adds the asset path of the gobang UI prefab to UIDef.
 */
namespace Client;

public static partial class UIDef
{
    public const string UIGobangView = "Assets/GameRes/UI/Park/Prefabs/ui_gobang.prefab";
}
